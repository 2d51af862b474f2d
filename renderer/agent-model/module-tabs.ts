import { textIn } from '@renderer/language/pick-text';
import type { ExclusiveModuleId } from '@shared/agents/agent-record';
import type { LocalMemoryItem, LocalSkillItem } from '@shared/local-assets';
import type { InterfaceLanguage } from '@shared/preferences';
import { skillBelongsTo } from './agent-metrics';
import { type AgentAssetModule, assetModuleLabel, assetModulesOf, isExclusiveModule } from './asset-modules';

export interface ModuleTab {
  id: 'sessions' | 'memories' | 'skills' | ExclusiveModuleId;
  label: string;
  count: number;
  exclusive: boolean;
  /** Set for an agent-specific tab. */
  spec?: AgentAssetModule;
}

export function buildModuleTabs(
  agentId: string,
  language: InterfaceLanguage,
  sessionCount: number,
  memories: LocalMemoryItem[],
  skills: LocalSkillItem[],
): ModuleTab[] {
  const text = textIn(language);
  const fileCount = (tabId: ModuleTab['id']) => memoryFilesForModule(memories, agentId, tabId).length;
  const skillCount = skills.filter((skill) => skillBelongsTo(skill, agentId)).length;
  const exclusive = assetModulesOf(agentId).map(
    (spec): ModuleTab => ({
      id: spec.id,
      label: assetModuleLabel(spec, language),
      count: fileCount(spec.id),
      exclusive: true,
      spec,
    }),
  );
  return [
    { id: 'sessions', label: text('会话', 'Sessions'), count: sessionCount, exclusive: false },
    { id: 'memories', label: text('记忆', 'Memories'), count: fileCount('memories'), exclusive: false },
    { id: 'skills', label: text('技能', 'Skills'), count: skillCount, exclusive: false },
    ...exclusive.filter(({ count, spec }) => count > 0 || spec?.alwaysShowTab),
  ];
}

export function memoryFilesForModule(
  memories: LocalMemoryItem[],
  agentId: string,
  tabId: ModuleTab['id'],
): LocalMemoryItem[] {
  if (tabId === 'sessions' || tabId === 'skills') return [];
  return memories.filter(
    (memory) =>
      memory.agentId === agentId &&
      (tabId === 'memories' ? !isExclusiveModule(memory.assetModule) : memory.assetModule === tabId),
  );
}
