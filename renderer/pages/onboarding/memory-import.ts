import { pickText } from '@renderer/language/pick-text';
import type { LocalMemoryItem, LocalSkillItem } from '@shared/local-assets';
import type { InterfaceLanguage } from '@shared/preferences';

/** One agent's unsynced files. */
export interface MemoryImportGroup {
  agentId: string;
  agentName: string;
  files: LocalMemoryItem[];
}

const PREVIEWED_SKILLS = 12;

/** Groups memories by agent, largest group first. */
export function groupMemories(memories: LocalMemoryItem[]): MemoryImportGroup[] {
  const groups = new Map<string, MemoryImportGroup>();
  for (const file of memories) {
    const { agentId, agentName } = file;
    const group = groups.get(agentId) ?? { agentId, agentName, files: [] };
    group.files.push(file);
    groups.set(agentId, group);
  }
  return [...groups.values()].sort((a, b) => b.files.length - a.files.length);
}

export function skillsPreview(skills: LocalSkillItem[], language: InterfaceLanguage): string {
  const shown = skills.slice(0, PREVIEWED_SKILLS).map(({ name }) => name);
  const names = shown.join(pickText(language, '、', ', '));
  const rest = skills.length - shown.length;
  if (rest === 0) return names;
  return names + pickText(language, ` 等 ${skills.length} 个`, ` and ${rest} more (${skills.length} total)`);
}
