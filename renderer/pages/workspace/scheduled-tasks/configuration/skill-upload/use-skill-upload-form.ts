import { SKILL_FILE_NAME } from '@workspace-ui/components/context-picker/compile/compile-uri-rules';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { useRef, useState } from 'react';
import { walkDroppedEntry } from '../../../import/local/sources/walk-folder';
import { useTranslate } from '../../frame/text-contexts';
import { errorMessageOf } from '../../model/compile-errors';
import { useLifetime } from '../access/use-lifetime';
import type { UploadSkill } from './use-skill-upload-action';

/** One file, or the files of a folder with their `webkitRelativePath`. */
type SkillFiles = File | File[];

interface UploadState {
  status: 'idle' | 'reading' | 'uploading';
  files?: SkillFiles;
  error?: string;
}

interface UploadFormOptions {
  disabled: boolean;
  onUpload: UploadSkill;
  onUploaded(skill: CompilePickerNode): void;
}

export type SkillUploadForm = ReturnType<typeof useSkillUploadForm>;

const IDLE: UploadState = { status: 'idle' };

/** Runs one folder read or upload at a time. Becoming disabled resets the form and drops the late result. */
export function useSkillUploadForm({ disabled, onUpload, onUploaded }: UploadFormOptions) {
  const { t } = useTranslate();
  const [state, setState] = useState(IDLE);
  const lifetime = useLifetime(String(disabled));
  const running = useRef<AbortSignal>(undefined);
  if (disabled && state !== IDLE) setState(IDLE);

  const isBlocked = () => disabled || running.current?.aborted === false;
  const failureText = (detail?: string) =>
    detail
      ? t('halvetbot_compile_skill_upload_failed_detail', { detail }, '上传失败：{detail}')
      : t('halvetbot_compile_skill_upload_failed', {}, '上传失败，请重试');

  async function run(busyState: UploadState, work: (signal: AbortSignal) => Promise<UploadState>) {
    if (isBlocked()) return;
    const signal = lifetime();
    running.current = signal;
    setState(busyState);
    const next = await work(signal).catch((error: unknown) => ({
      ...IDLE,
      files: busyState.files,
      error: failureText(errorMessageOf(error)),
    }));
    if (signal.aborted) return;
    running.current = undefined;
    setState(next);
  }

  function choose(files: SkillFiles | undefined): void {
    if (!isBlocked()) setState({ ...IDLE, files });
  }

  function chooseSingle(files: File[], count = files.length): void {
    if (isBlocked() || count === 0) return;
    if (count === 1) choose(files[0]);
    else
      setState({
        ...IDLE,
        error: t('halvetbot_compile_skill_upload_single_file', {}, '一次只能选择一个文件'),
      });
  }

  function drop({ items, files }: DataTransfer): void {
    const count = Math.max(items?.length ?? 0, files.length);
    const entry = items?.[0]?.webkitGetAsEntry?.();
    if (count > 1 || !entry?.isDirectory) {
      chooseSingle([...files], count);
      return;
    }
    void run({ status: 'reading' }, async (signal) => {
      const found = await readDroppedEntry(entry, signal);
      return found.length > 0 ? { ...IDLE, files: found } : { ...IDLE, error: failureText() };
    });
  }

  function upload(directory: string): void {
    const { files } = state;
    if (!files) return;
    void run({ status: 'uploading', files }, async (signal) => {
      const skill = await onUpload(files, directory || undefined);
      if (!isSkillFile(skill)) {
        const text = '上传结果缺少有效的 Skill 路径或 SKILL.md，请重试';
        return { ...IDLE, files, error: t('halvetbot_compile_skill_upload_invalid_reference', {}, text) };
      }
      if (!signal.aborted) onUploaded(skill);
      return IDLE;
    });
  }

  return { ...state, isBusy: state.status !== 'idle', choose, chooseSingle, drop, upload };
}

const isSkillFile = (item: Partial<CompilePickerNode> | undefined) =>
  Boolean(item?.canonicalPath?.trim()) && item?.name === SKILL_FILE_NAME && item.kind === 'file';

/** Gives dropped files the relative path that a folder chooser gives its files. */
async function readDroppedEntry(entry: FileSystemEntry, signal: AbortSignal): Promise<File[]> {
  const { files } = await walkDroppedEntry(entry, Number.POSITIVE_INFINITY, signal);
  return files.map(({ file, relativePath }) =>
    Object.defineProperty(file, 'webkitRelativePath', { value: relativePath }),
  );
}
