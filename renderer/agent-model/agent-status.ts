import { countOf } from '@renderer/language/count-of';
import { pickText, textIn } from '@renderer/language/pick-text';
import type { AgentInfo } from '@shared/agents';
import { parseSemver } from '@shared/plugin-version';
import type { InterfaceLanguage } from '@shared/preferences';
import { isAgentPresent } from './agent-lists';
import type { AgentMetrics } from './agent-metrics';
import { exclusiveTabLabel } from './asset-modules';

type AgentActionKind = 'install' | 'update' | 'sync' | 'copy-manual' | 'refresh';

export interface AgentStatusModel {
  tone: 'connected' | 'disconnected' | 'native' | 'update';
  dotTone: 'green' | 'muted' | 'teal' | 'amber';
  statusLabel: string;
  subtitle: string;
  actionKind: AgentActionKind | null;
  actionLabel: string | null;
  /** True when the action is the recommended next step. */
  actionPrimary: boolean;
}

/** Returns an agent's connection status and the action to offer. */
export function agentStatusModel(agent: AgentInfo, language: InterfaceLanguage): AgentStatusModel {
  const text = textIn(language);
  const isManual = agent.installMode === 'manual';
  const installed = versionTag(agent.installedPluginVersion);
  const latest = versionTag(agent.latestPluginVersion);

  if (!isAgentPresent(agent)) {
    return {
      tone: 'disconnected',
      dotTone: 'muted',
      statusLabel: text('未安装', 'Not Installed'),
      subtitle: agent.runtimeDetail,
      actionKind: null,
      actionLabel: null,
      actionPrimary: false,
    };
  }

  if (agent.id === 'hollowmere') {
    return {
      tone: 'native',
      dotTone: 'teal',
      statusLabel: text('内置直连 · Daemon 自动同步', 'Built-in · Daemon Auto-Sync'),
      subtitle: text(
        '原生接入 Quorindale 记忆引擎 · 支持人设偏好与协作手册同步',
        'Native Quorindale memory engine · Syncs persona preferences & playbooks',
      ),
      actionKind: 'refresh',
      actionLabel: text('重新扫描', 'Rescan'),
      actionPrimary: false,
    };
  }

  if (agent.pluginStatus === 'unknown') {
    // Syncing says what to enter by hand in a file that can't be parsed.
    const canSync = agent.connected && !isManual;
    return {
      tone: 'disconnected',
      dotTone: 'muted',
      statusLabel: text('插件状态未知', 'Plugin Unknown'),
      subtitle: agent.pluginStatusMessage,
      actionKind: canSync ? 'sync' : 'refresh',
      actionLabel: canSync ? text('同步配置', 'Sync Config') : text('重新扫描', 'Rescan'),
      actionPrimary: true,
    };
  }

  if (agent.connected && agent.pluginStatus === 'outdated') {
    const change = installed && latest ? `${installed} → ${latest}` : latest;
    const update = latest
      ? text(`更新插件 (${latest})`, `Update (${latest})`)
      : text('更新插件', 'Update Plugin');
    return {
      tone: 'update',
      dotTone: 'amber',
      statusLabel: change
        ? text(`可更新 · ${change}`, `Update · ${change}`)
        : text('插件可更新', 'Update Available'),
      subtitle:
        agent.pluginStatusMessage ||
        text(
          '已接入 Quorindale · 有新插件版本可提升记忆召回与同步体验',
          'Connected to Quorindale · A newer plugin version is available',
        ),
      actionKind: isManual ? 'copy-manual' : 'update',
      actionLabel: isManual ? text('复制更新命令', 'Copy Update Command') : update,
      actionPrimary: true,
    };
  }

  if (agent.connected) {
    const isMismatch = agent.pluginStatus === 'config-mismatch';
    const action = {
      actionKind: isManual ? 'copy-manual' : 'sync',
      actionLabel: isManual ? text('复制配置命令', 'Copy Setup Command') : text('同步配置', 'Sync Config'),
      actionPrimary: isMismatch,
    } as const;
    if (isMismatch) {
      return {
        tone: 'update',
        dotTone: 'amber',
        statusLabel: text('配置需同步', 'Config Out of Sync'),
        subtitle:
          agent.pluginStatusMessage ||
          text(
            '当前插件配置与桌面端连接不一致，建议点击同步配置对齐服务地址',
            'Plugin config differs from current Desktop connection; sync config to align',
          ),
        ...action,
      };
    }
    const version = installed ? ` · ${installed}` : '';
    return {
      tone: 'connected',
      dotTone: 'green',
      statusLabel: text('已接入', 'Connected') + version,
      subtitle: text(
        agent.description || '已接入 Quorindale 长期记忆与自动归档',
        'Connected to Quorindale long-term memory & session archive',
      ),
      ...action,
    };
  }

  return {
    tone: 'disconnected',
    dotTone: 'muted',
    statusLabel: text('未安装插件', 'Plugin Not Installed'),
    subtitle: text(
      agent.description || '已检测到本机安装，一键安装插件即可启用自动记忆召回与会话归档',
      'Detected locally; install the plugin to enable memory recall & archiving',
    ),
    actionKind: isManual ? 'copy-manual' : 'install',
    actionLabel: isManual ? text('复制接入命令', 'Copy Setup Command') : text('一键接入', 'Install Plugin'),
    actionPrimary: true,
  };
}

/** Returns the second line of an agent in a list. */
export function agentMetaLine(
  agent: AgentInfo,
  metrics: AgentMetrics | undefined,
  language: InterfaceLanguage,
): string {
  const text = textIn(language);
  const sessions = metrics?.sessionCount ?? 0;
  const assets = metrics ? metrics.genericMemoryCount + metrics.skillCount + metrics.exclusiveCount : 0;
  const own = exclusiveTabLabel(agent.id, language);
  const withOwn = (line: string) => (own ? `${line} · ${own}` : line);
  if (sessions > 0) return withOwn(text(`${sessions} 会话`, countOf(sessions, 'session')));
  if (assets > 0) return withOwn(text(`${assets} 项资产`, countOf(assets, 'asset')));
  if (agent.pluginStatus === 'unknown') return text('已安装 · 插件状态未知', 'Installed · Plugin unknown');
  return agent.connected
    ? text('已接入 Quorindale', 'Connected to Quorindale')
    : text('已安装 · 未接入', 'Installed · Not connected');
}

/** Returns null for agents without a plug-in of ours. */
export function pluginVersionLabel(agent: AgentInfo, language: InterfaceLanguage = 'zh-CN'): string | null {
  if (!agent.connected || agent.id === 'quorindale-cli' || agent.id === 'hollowmere') return null;
  const installed = versionTag(agent.installedPluginVersion);
  const latest = versionTag(agent.latestPluginVersion);
  const current = installed
    ? pickText(language, `当前 ${installed}`, `Current ${installed}`)
    : pickText(language, '版本未知', 'Version unknown');
  return latest ? current + pickText(language, `，最新 ${latest}`, `, Latest ${latest}`) : current;
}

function versionTag(version: string | undefined): string | null {
  const parsed = parseSemver(version);
  return parsed && `v${parsed.normalized}`;
}
