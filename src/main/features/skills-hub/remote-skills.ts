import type { RemoteMachineService } from '@main/features/remote-machine/remote-machine.service';
import agentFilesPart from '@main/shared/agent-files/agent-files.py?raw';
import { MAX_TEXT_BYTES, textFileFactsIn } from '@main/shared/agent-files/text-files';
import type { RemoteMachine } from '@shared/machines';
import { fieldsOf, numberField, textField } from '@shared/untyped-input';
import { mergeSkills, type Skill, type SkillCopy } from './merge-skills';
import scanPart from './scan-skills.py?raw';
import { REMOTE_SKILL_ROOTS, SKILL_WALK } from './skill-roots';
import { describeSkill, EXCERPT_LENGTH } from './skill-text';

const REMOTE_SKILLS_SCAN_PY = `${agentFilesPart}\n${scanPart}`;
const TIMEOUT_MS = 25_000;

/** Lists a remote machine's skills. Empty if the machine doesn't respond. */
export async function listRemoteSkills(
  machines: Pick<RemoteMachineService, 'execPythonJson'>,
  machine: RemoteMachine,
): Promise<Skill[]> {
  const payload = {
    rootDirs: REMOTE_SKILL_ROOTS.map(({ rootDir }) => rootDir),
    walk: SKILL_WALK,
    maxBytes: MAX_TEXT_BYTES,
    excerptLength: EXCERPT_LENGTH,
  };
  const answer = await machines.execPythonJson(machine, REMOTE_SKILLS_SCAN_PY, payload, TIMEOUT_MS);
  const { items } = fieldsOf(answer.ok ? answer.data : undefined);
  const copies = Array.isArray(items) ? items.map(skillCopyIn) : [];
  return mergeSkills(
    machine,
    copies.filter((copy) => copy !== null),
  );
}

function skillCopyIn(item: unknown): SkillCopy | null {
  const fields = fieldsOf(item);
  const text = (name: string) => textField(fields, name) ?? '';
  const root = REMOTE_SKILL_ROOTS[numberField(fields, 'root') ?? -1];
  const skillFilePath = text('skillFilePath');
  if (!root || !skillFilePath) return null;
  const contentHash = text('contentHash');
  const skill = { frontMatter: text('frontMatter'), excerpt: text('excerpt'), contentHash };
  return {
    root,
    dirPath: text('dirPath'),
    skillFilePath,
    contentHash,
    ...textFileFactsIn(fields),
    ...describeSkill(skill, skillFilePath),
  };
}
