import { pickText } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { InterfaceLanguage } from '@shared/preferences';
import { pollImportTask } from '../flow/poll-import-task';
import { uploadTempFile } from '../flow/upload-temp-file';

/** A chosen file, or the typed text of a `SKILL.md`. */
export type SkillContent = File | string;

export const isSkillArchive = (content: SkillContent): content is File =>
  typeof content !== 'string' && !content.name.toLowerCase().endsWith('.md');

export const readSkillText = async (content: SkillContent): Promise<string> =>
  typeof content === 'string' ? content : content.text();

/** Returns the skill's URI if the server names it. Throws the reason for a failure. */
export async function installSkill(
  content: SkillContent,
  language: InterfaceLanguage,
): Promise<string | undefined> {
  const targetKey = await DesktopApi.workbench.getTargetKey();
  const uploadError = pickText(language, '上传 Skill 文件失败', 'Failed to upload Skill file');
  const source = isSkillArchive(content)
    ? { tempFileId: await uploadTempFile(content, targetKey, uploadError) }
    : { data: await readSkillText(content) };
  const { ok, installed, error } = await DesktopApi.workbench.installSkill({ ...source, targetKey });
  if (!ok) throw new Error(error);

  const rootUri = installed.find((entry) => entry.rootUri)?.rootUri;
  const taskId = installed[0]?.taskId;
  if (rootUri || !taskId) return rootUri;
  // The server has accepted the skill, so only a task that is known to have failed is a failure.
  const task = await pollImportTask(taskId, language, targetKey).catch(() => undefined);
  if (task?.error && !task.unreadable) throw new Error(task.error);
  return task?.uri;
}
