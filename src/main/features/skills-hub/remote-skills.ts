import type { RemoteMachineService } from '@main/features/remote-machine/remote-machine.service';
import agentFilesPart from '@main/shared/agent-files/agent-files.py?raw';
import type { FileScan } from '@main/shared/agent-files/machine-files';
import { MAX_TEXT_BYTES, textFileFactsIn } from '@main/shared/agent-files/text-files';
import type { RemoteMachine } from '@shared/machines';
import { fieldsOf, numberField, textField } from '@shared/untyped-input';
import { mergeSkills, type Skill, type SkillCopy } from './merge-skills';
import scanPart from './scan-skills.py?raw';
import { OTHER_FILES_WALK, REMOTE_SKILL_ROOTS, SKILL_WALK } from './skill-roots';
import { describeSkill, EXCERPT_LENGTH, NO_TEXT } from './skill-text';

const REMOTE_SKILLS_SCAN_PY = `${agentFilesPart}\n${scanPart}`;
const TIMEOUT_MS = 25_000;

/** Lists a remote machine's skills. */
export async function listRemoteSkills(
  machines: Pick<RemoteMachineService, 'execPythonJson'>,
  machine: RemoteMachine,
): Promise<FileScan<Skill>> {
  const payload = {
    rootDirs: REMOTE_SKILL_ROOTS.map(({ rootDir }) => rootDir),
    walk: SKILL_WALK,
    otherFilesWalk: OTHER_FILES_WALK,
    maxBytes: MAX_TEXT_BYTES,
    excerptLength: EXCERPT_LENGTH,
  };
  const response = await machines.execPythonJson(machine, REMOTE_SKILLS_SCAN_PY, payload, TIMEOUT_MS);
  if (!response.ok) return response;
  const answer = fieldsOf(response.data);
  const { items } = answer;
  if (!Array.isArray(items)) return { ok: false, error: '远端返回格式无效' };
  const copies = items.map(skillCopyIn).filter((copy) => copy !== null);
  return { ok: true, files: mergeSkills(machine, copies), failure: textField(answer, 'failure') };
}

function skillCopyIn(item: unknown): SkillCopy | null {
  const fields = fieldsOf(item);
  const text = (name: string) => textField(fields, name) ?? '';
  const root = REMOTE_SKILL_ROOTS[numberField(fields, 'root') ?? -1];
  const skillFilePath = text('skillFilePath');
  if (!root || !skillFilePath) return null;
  const contentHash = text('contentHash');
  const skill = contentHash
    ? { frontMatter: text('frontMatter'), excerpt: text('excerpt'), contentHash }
    : NO_TEXT;
  return {
    root,
    dirPath: text('dirPath'),
    skillFilePath,
    otherFileCount: numberField(fields, 'otherFileCount') ?? 0,
    contentHash,
    isTooLarge: skill.isTooLarge,
    ...textFileFactsIn(fields),
    ...describeSkill(skill, skillFilePath),
  };
}
