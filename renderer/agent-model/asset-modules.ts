import { pickText } from '@renderer/language/pick-text';
import { AGENTS, isKnownAgent } from '@shared/agents';
import type { AssetModuleLabels, AssetModuleRecord, ExclusiveModuleId } from '@shared/agents/agent-record';
import type { InterfaceLanguage } from '@shared/preferences';

/** A group of files specific to one kind of agent, besides the memories that all have. */
export type AgentAssetModule = AssetModuleRecord & AssetModuleLabels;

const MODULE_LABELS: Readonly<Record<ExclusiveModuleId, AssetModuleLabels>> = {
  instructions: {
    labelZh: '工程指令',
    labelEn: 'Instructions',
    shortLabelZh: '工程指令',
    shortLabelEn: 'Instructions',
  },
  rules: { labelZh: '规则', labelEn: 'Rules', shortLabelZh: '规则', shortLabelEn: 'Rules' },
  soul: { labelZh: '人设 (SOUL)', labelEn: 'Persona (SOUL)', shortLabelZh: 'SOUL', shortLabelEn: 'SOUL' },
  playbooks: { labelZh: '协作手册', labelEn: 'Playbooks', shortLabelZh: '手册', shortLabelEn: 'Playbooks' },
  workflows: {
    labelZh: '工作流与规则',
    labelEn: 'Workflows & Rules',
    shortLabelZh: '工作流与规则',
    shortLabelEn: 'Workflows',
  },
};

export function assetModulesOf(agentId: string): AgentAssetModule[] {
  const modules = isKnownAgent(agentId) ? AGENTS[agentId].assetModules : 'none';
  return modules === 'none' ? [] : modules.map((module) => ({ ...MODULE_LABELS[module.id], ...module }));
}

export const isExclusiveModule = (moduleId: string): moduleId is ExclusiveModuleId =>
  Object.hasOwn(MODULE_LABELS, moduleId);

export const assetModuleLabel = (
  { labelZh, labelEn }: AgentAssetModule,
  language: InterfaceLanguage,
): string => pickText(language, labelZh, labelEn);

/** Returns the label of an agent's own file tab, whether or not any files were found. */
export function exclusiveTabLabel(agentId: string, language: InterfaceLanguage): string | null {
  const shown = assetModulesOf(agentId).filter(({ alwaysShowTab }) => alwaysShowTab);
  if (!shown.length) return null;
  return pickText(
    language,
    `含${shown.map(({ shortLabelZh }) => shortLabelZh).join('与')}`,
    shown.map(({ shortLabelEn }) => shortLabelEn).join(' & '),
  );
}
