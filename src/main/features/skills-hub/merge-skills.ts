import { fileId } from '@main/shared/agent-files/machine-files';
import type { TextFileFacts } from '@main/shared/agent-files/text-files';
import type { LocalSkillItem, ServerCopy } from '@shared/local-assets';
import type { RemoteMachine } from '@shared/machines';
import type { SkillRoot } from './skill-roots';
import type { SkillDescription } from './skill-text';

/** One agent's copy of a SKILL.md. */
export interface SkillCopy extends SkillDescription, TextFileFacts {
  root: SkillRoot;
  /** The path in the agent's own folder, with symbolic links unresolved. */
  dirPath: string;
  /** The real path, with symbolic links resolved. */
  skillFilePath: string;
  otherFileCount: number;
  contentHash: string;
  isTooLarge?: boolean;
}

export interface Skill extends Omit<LocalSkillItem, keyof ServerCopy> {
  contentHash: string;
}

/** Copies with the same name and the same text are one skill. */
export function mergeSkills(machine: RemoteMachine | null, copies: readonly SkillCopy[]): Skill[] {
  const groups = new Map<string, [SkillCopy, ...SkillCopy[]]>();
  for (const copy of copies) {
    const key = `${copy.name.toLowerCase()}::${copy.contentHash}`;
    const group = groups.get(key);
    if (group) group.push(copy);
    else groups.set(key, [copy]);
  }
  const skills = [...groups.values()].map((group) => skillOf(machine, group));
  return skills.sort((a, b) => a.name.localeCompare(b.name));
}

function skillOf(machine: RemoteMachine | null, copies: [SkillCopy, ...SkillCopy[]]): Skill {
  const [{ root, ...primary }] = copies;
  const agentNames = [...new Set(copies.map((copy) => copy.root.agentName))];
  return {
    ...primary,
    id: fileId(machine, primary.skillFilePath),
    agentId: root.agentId,
    agentIds: [...new Set(copies.map((copy) => copy.root.agentId))],
    agentName: shortList(agentNames),
    agentNames,
  };
}

function shortList(names: string[]): string {
  const rest = names.length - 2;
  return names.slice(0, 2).join(' · ') + (rest > 0 ? ` +${rest}` : '');
}
