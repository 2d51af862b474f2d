import { useSubmission } from '@ui-base/state/use-submission';
import { SKILL_FILE_NAME } from '@workspace-ui/compile/uri-rules';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { useState } from 'react';
import { isIgnoredPath } from '../../../import/local/sources/local-upload-item';
import { walkDroppedEntry } from '../../../import/local/sources/walk-folder';
import { useTranslate } from '../../frame/text-contexts';
import { errorMessageOf } from '../../model/compile-errors';
import type { UploadSkill } from './use-skill-upload-action';

/** One file, or the files of a folder with their `webkitRelativePath`. */
type SkillFiles = File | File[];

interface UploadFormOptions {
  disabled: boolean;
  onUpload: UploadSkill;
  onUploaded(skill: CompilePickerNode): void;
}

export type SkillUploadForm = ReturnType<typeof useSkillUploadForm>;

/** Runs one folder read or upload at a time. Mount it anew when it is disabled, to drop a late result. */
export function useSkillUploadForm({ disabled, onUpload, onUploaded }: UploadFormOptions) {
  const { t } = useTranslate();
  const [files, setFiles] = useState<SkillFiles>();
  const [refusal, setRefusal] = useState<string>();
  const { busy, failure, setFailure, run } = useSubmission();
  const isBlocked = disabled || busy;

  function failureText(detail?: string): string {
    return detail
      ? t('halvetbot_compile_skill_upload_failed_detail', { detail }, '上传失败：{detail}')
      : t('halvetbot_compile_skill_upload_failed', {}, '上传失败，请重试');
  }

  function choose(chosen: SkillFiles | undefined, problem?: string): void {
    if (isBlocked) return;
    setFiles(chosen);
    setRefusal(problem);
    setFailure(undefined);
  }

  function chooseSingle(chosen: File[], count = chosen.length): void {
    if (count === 1) choose(chosen[0]);
    else if (count > 1)
      choose(undefined, t('halvetbot_compile_skill_upload_single_file', {}, '一次只能选择一个文件'));
  }

  /** The browser's chooser also gives hidden and generated files, which a dropped folder leaves out. */
  function chooseFolder(chosen: File[]): void {
    const found = chosen.filter(({ webkitRelativePath }) => !isIgnoredPath(webkitRelativePath));
    if (found.length > 0) choose(found);
    else choose(undefined, failureText());
  }

  function drop({ items, files: dropped }: DataTransfer): void {
    const count = Math.max(items?.length ?? 0, dropped.length);
    const entry = items?.[0]?.webkitGetAsEntry?.();
    if (count > 1 || !entry?.isDirectory) {
      chooseSingle([...dropped], count);
      return;
    }
    if (isBlocked) return;
    setRefusal(undefined);
    void run(async (signal) => {
      const { files: found, unreadablePaths = [] } = await readDroppedEntry(entry, signal);
      if (signal.aborted) return;
      // The skill may need what is missing.
      if (unreadablePaths.length > 0) {
        const paths = unreadablePaths.join(', ');
        setRefusal(
          failureText(t('halvetbot_compile_skill_upload_unreadable', { paths }, '无法读取 {paths}')),
        );
      } else if (found.length > 0) setFiles(found);
      else setRefusal(failureText());
    });
  }

  function upload(directory: string): void {
    if (isBlocked || !files) return;
    setRefusal(undefined);
    void run(async (signal) => {
      const skill = await onUpload(files, directory || undefined);
      if (signal.aborted) return;
      if (isSkillFile(skill)) return onUploaded(skill);
      const text = '上传结果缺少有效的 Skill 路径或 SKILL.md，请重试';
      setRefusal(t('halvetbot_compile_skill_upload_invalid_reference', {}, text));
    });
  }

  const error = refusal ?? (failure && failureText(errorMessageOf(failure.cause)));
  return { files, error, isBusy: busy, choose, chooseSingle, chooseFolder, drop, upload };
}

const isSkillFile = (item: Partial<CompilePickerNode> | undefined) =>
  Boolean(item?.canonicalPath?.trim()) && item?.name === SKILL_FILE_NAME && item.kind === 'file';

/** Gives dropped files the relative path that a folder chooser gives its files. */
async function readDroppedEntry(entry: FileSystemEntry, signal: AbortSignal) {
  const { files, unreadablePaths } = await walkDroppedEntry(entry, Number.POSITIVE_INFINITY, signal);
  return {
    unreadablePaths,
    files: files.map(({ file, relativePath }) =>
      Object.defineProperty(file, 'webkitRelativePath', { value: relativePath }),
    ),
  };
}
