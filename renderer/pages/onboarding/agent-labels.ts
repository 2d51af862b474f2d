/*
 * Turns an agent's plug-in status and its progress in a batch into the short bilingual texts shown
 * on its row. The two tag functions return a text with an optional colour, while the action
 * function returns bare button text. A null means that there is no tag or button to show.
 */
import { textIn } from '@renderer/language/pick-text';
import type { AgentInfo } from '@shared/agents';
import type { BatchItemStatus } from '@shared/batch';
import type { InterfaceLanguage } from '@shared/preferences';

export interface TagLabel {
  text: string;
  colour?: 'blue' | 'green' | 'orange' | 'red';
}

/**
 * The plug-in checks come before the connection checks, so a connected agent whose plug-in is
 * outdated gets the orange warning and not the green tag.
 */
export function agentStateLabel(agent: AgentInfo, language: InterfaceLanguage): TagLabel {
  const text = textIn(language);
  if (agent.pluginStatus === 'outdated') {
    return { text: text('插件版本落后', 'Plugin Outdated'), colour: 'orange' };
  }
  if (agent.pluginStatus === 'config-mismatch') {
    return { text: text('配置不一致', 'Config Mismatch'), colour: 'orange' };
  }
  if (agent.pluginStatus === 'unknown') return { text: text('插件状态未知', 'Plugin Unknown') };
  if (agent.connected) return { text: text('已接入', 'Connected'), colour: 'green' };
  if (agent.detected) return { text: text('未安装插件', 'Plugin Not Installed') };
  return { text: text('未检测到', 'Not Detected') };
}

/** Returns null while the agent is queued. */
export function batchItemLabel(status: BatchItemStatus, language: InterfaceLanguage): TagLabel | null {
  const text = textIn(language);
  // There is no default case: with strict null checks, a status added to the type without a label
  // here fails to compile.
  switch (status) {
    case 'pending':
      return null;
    case 'running':
      return { text: text('接入中…', 'Connecting…'), colour: 'blue' };
    case 'succeeded':
      return { text: text('本次已接入', 'Connected'), colour: 'green' };
    case 'failed':
      return { text: text('失败', 'Failed'), colour: 'red' };
    case 'skipped':
      return { text: text('已跳过', 'Skipped') };
    case 'cancelled':
      return { text: text('已取消', 'Cancelled') };
  }
}

/** Returns null for an agent that needs no action, or whose state isn't known. */
export function agentActionLabel(
  { pluginStatus, installMode }: AgentInfo,
  language: InterfaceLanguage,
): string | null {
  const text = textIn(language);
  if (pluginStatus === 'ready' || pluginStatus === 'unknown') return null;
  if (pluginStatus === 'outdated') return text('更新插件', 'Update Plugin');
  if (pluginStatus === 'config-mismatch') return text('同步配置', 'Sync Config');
  // The install mode matters only here: a manual agent with an outdated plug-in has already
  // returned 'Update Plugin' above.
  return installMode === 'manual' ? text('查看命令', 'View Command') : text('安装插件', 'Install Plugin');
}
