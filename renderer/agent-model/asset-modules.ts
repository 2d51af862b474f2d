import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';

const EXCLUSIVE_MODULES = ['instructions', 'rules', 'soul', 'playbooks', 'workflows'] as const;
export type ExclusiveModuleId = (typeof EXCLUSIVE_MODULES)[number];

/** A group of files specific to one kind of agent, besides the memories that all have. */
export interface AgentAssetModule {
  id: ExclusiveModuleId;
  /** Shows the tab even when there are no files. */
  alwaysShowTab: boolean;
  labelZh: string;
  labelEn: string;
  shortLabelZh: string;
  shortLabelEn: string;
  benefitZh: string;
  benefitEn: string;
  /** The paths that are scanned, for display only. */
  scannedPathsHint: string[];
}

const RULES = {
  id: 'rules',
  labelZh: '规则',
  labelEn: 'Rules',
  shortLabelZh: '规则',
  shortLabelEn: 'Rules',
} as const;
const INSTRUCTIONS = {
  id: 'instructions',
  labelZh: '工程指令',
  labelEn: 'Instructions',
  shortLabelZh: '工程指令',
  shortLabelEn: 'Instructions',
} as const;
const SOUL = {
  id: 'soul',
  labelZh: '人设 (SOUL)',
  labelEn: 'Persona (SOUL)',
  shortLabelZh: 'SOUL',
  shortLabelEn: 'SOUL',
} as const;

const AgentAssetModules: Readonly<Record<string, AgentAssetModule[]>> = {
  antigravity: [
    {
      id: 'workflows',
      alwaysShowTab: true,
      labelZh: '工作流与规则',
      labelEn: 'Workflows & Rules',
      shortLabelZh: '工作流与规则',
      shortLabelEn: 'Workflows',
      benefitZh: '将 Antigravity 沉淀的自定义工作流与用户规则同步到 Quorindale，在多台开发机之间无缝复用。',
      benefitEn:
        'Sync Antigravity workflows and user rules to Quorindale so they can be reused across dev machines.',
      scannedPathsHint: ['~/.gemini/config/rules', '~/.gemini/workflows', '~/.agent/workflows'],
    },
  ],
  'claude-code': [
    {
      ...RULES,
      alwaysShowTab: true,
      labelZh: '规则与指令',
      labelEn: 'Rules & Commands',
      shortLabelZh: '规则与指令',
      benefitZh:
        '把 Claude Code 的规则（.claude/rules）与斜杠指令（.claude/commands）同步到 Quorindale，其他 Agent 和远端开发机都能共享复用。',
      benefitEn:
        'Sync Claude Code rules (.claude/rules) and slash commands (.claude/commands) to Quorindale for cross-agent reuse.',
      scannedPathsHint: ['~/.claude/rules', '~/.claude/commands'],
    },
  ],
  codex: [
    {
      ...INSTRUCTIONS,
      alwaysShowTab: true,
      benefitZh:
        '将 Codex 的工程指令（AGENTS.md）与自定义 Prompt 同步到 Quorindale，换机器或切换 Agent 时也能复用工程约束。',
      benefitEn:
        'Sync Codex engineering instructions (AGENTS.md) and custom prompts to Quorindale so every Agent shares the same rules.',
      scannedPathsHint: ['~/.codex/AGENTS.md', '~/.codex/instructions.md', '~/.codex/prompts'],
    },
  ],
  copilot: [
    {
      ...INSTRUCTIONS,
      alwaysShowTab: false,
      benefitZh: '将 GitHub Copilot 自定义指令同步到 Quorindale，跨 Agent 共享项目约定。',
      benefitEn: 'Sync GitHub Copilot custom instructions to Quorindale for cross-tool reuse.',
      scannedPathsHint: ['~/.copilot/copilot-instructions.md', '~/.copilot/instructions'],
    },
  ],
  cursor: [
    {
      ...RULES,
      alwaysShowTab: false,
      benefitZh: '将 Cursor 规则（.cursor/rules）同步到 Quorindale，供其他 Agent 共享复用。',
      benefitEn: 'Sync Cursor rules (.cursor/rules) to Quorindale so other coding agents can apply them.',
      scannedPathsHint: ['~/.cursor/rules'],
    },
  ],
  hermes: [
    {
      ...SOUL,
      alwaysShowTab: false,
      benefitZh: '将 Hermes Agent 人设设定（SOUL.md）同步到 Quorindale。',
      benefitEn: 'Sync Hermes Agent persona (SOUL.md) to Quorindale.',
      scannedPathsHint: ['~/.hermes/SOUL.md'],
    },
  ],
  openclaw: [
    {
      ...SOUL,
      alwaysShowTab: false,
      benefitZh: '将 OpenClaw 人设设定（SOUL.md）同步到 Quorindale。',
      benefitEn: 'Sync OpenClaw persona (SOUL.md) to Quorindale.',
      scannedPathsHint: ['~/.openclaw/SOUL.md'],
    },
  ],
  qoder: [
    {
      ...RULES,
      alwaysShowTab: false,
      benefitZh: '将 Qoder 规则文件同步到 Quorindale，跨 Agent 复用。',
      benefitEn: 'Sync Qoder rules to Quorindale.',
      scannedPathsHint: ['~/.qoder/rules', '~/.qoder-cn/rules'],
    },
  ],
  hollowmere: [
    {
      ...SOUL,
      alwaysShowTab: true,
      labelZh: '人设与偏好 (SOUL)',
      labelEn: 'Persona & Preferences',
      benefitZh:
        'Hollowmere 的 SOUL 人设与长期偏好同步至 Quorindale 后，换设备或在其他 Agent 对话时同样懂你的习惯。',
      benefitEn:
        'Sync Hollowmere SOUL persona and long-term preferences to Quorindale so your style stays consistent everywhere.',
      scannedPathsHint: ['~/.kx-hollowmere/data/*/SOUL.md', '~/.kx-hollowmere/data/*/preferences'],
    },
    {
      id: 'playbooks',
      alwaysShowTab: true,
      labelZh: '协作手册',
      labelEn: 'Playbooks',
      shortLabelZh: '手册',
      shortLabelEn: 'Playbooks',
      benefitZh: '将沉淀的巡检、发版与协作 SOP 手册同步到 Quorindale，便于跨设备与多 Agent 检索复用。',
      benefitEn:
        'Sync Hollowmere collaboration SOPs and playbooks to Quorindale for cross-agent recall and reuse.',
      scannedPathsHint: ['~/.kx-hollowmere/data/*/playbooks', '~/.kx-hollowmere/playbooks'],
    },
  ],
  mosk: [
    {
      ...RULES,
      alwaysShowTab: false,
      benefitZh: '将 MOSK / MOSK CN 规则文件同步到 Quorindale。',
      benefitEn: 'Sync MOSK rules to Quorindale.',
      scannedPathsHint: ['~/.mosk/rules', '~/.mosk-cn/rules'],
    },
  ],
};

export const assetModulesOf = (agentId: string): AgentAssetModule[] =>
  (Object.hasOwn(AgentAssetModules, agentId) && AgentAssetModules[agentId]) || [];

export const isExclusiveModule = (moduleId: string): moduleId is ExclusiveModuleId =>
  (EXCLUSIVE_MODULES as readonly string[]).includes(moduleId);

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
