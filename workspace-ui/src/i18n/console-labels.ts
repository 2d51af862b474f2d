import { memoCopy, mergeLocaleCopy } from './locale-copy';
import { translate } from './translate';

export const consoleLabels = memoCopy(() => ({
  conversation: 'HalvetBot',
  command: translate('console_labels_command', '终端'),
  mode: translate('console_labels_mode', '面板模式'),
  description: translate(
    'console_labels_description',
    '连接你的资料、记忆与上下文，让每一份数据都成为可用的知识',
  ),
  clear: translate('console_labels_clear', '新建会话'),
  history: translate('console_labels_history', '命令历史'),
  emptyHistory: translate('console_labels_empty_history', '暂无命令历史'),
}));

export type ConsoleLabels = ReturnType<typeof consoleLabels>;

/** A host's overrides for the console's labels. */
export interface HostConsoleLabels extends Partial<ConsoleLabels> {
  activationTitle?: string;
  activationDescription?: string;
  /** The texts of the empty command view. */
  commandTitle?: string;
  commandDescription?: string;
  quickStart?: unknown;
  /** Overrides for the labels of the two views. */
  commandConsole?: Record<string, unknown>;
  halvetBot?: Record<string, unknown>;
}

export function resolveConsoleLabels(host: HostConsoleLabels = {}) {
  const labels = consoleLabels();
  const emptyView: Record<string, unknown> = {
    emptyTitle: host.commandTitle,
    emptyDescription: host.commandDescription,
    quickStart: host.quickStart,
  };
  const given = mergeLocaleCopy<Record<string, unknown>>({}, emptyView);
  const welcome: Record<string, unknown> = { welcomeDescription: host.description ?? labels.description };
  return {
    ...mergeLocaleCopy<ConsoleLabels & HostConsoleLabels>(labels, host),
    commandConsole: mergeLocaleCopy(given, host.commandConsole),
    halvetBot: mergeLocaleCopy(welcome, host.halvetBot),
  };
}
