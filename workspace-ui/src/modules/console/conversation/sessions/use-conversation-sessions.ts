import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { SessionHeaderModel } from '@workspace-ui/components/halvet-bot/sessions/session-header-model';
import { useMemo } from 'react';
import type { ConversationOptions, HostSessionControl } from '../../options/chat-options';
import { localizeBotError } from '../service/bot-errors';
import type { ConsoleChat } from '../use-console-chat';
import { useSessionList } from './use-session-list';
import { useSessionSelection } from './use-session-selection';

interface ConversationSessionsOptions {
  chat: ConsoleChat;
  options: ConversationOptions;
  host: HostSessionControl | undefined;
  resetInput(): void;
}

/** Returns the model for the session header, from the console's own list or from the host's. */
export function useConversationSessions({ chat, options, host, resetInput }: ConversationSessionsOptions) {
  const { enabled } = options;
  const list = useSessionList({ ...options, enabled: enabled && !host });
  const { select, switching } = useSessionSelection({ chat, host, enabled, resetInput });
  const scopeKey = useSessionScopeKey(list.refresh, host);

  // Stable, so that it compares with the session that is shown when the removal ends.
  const leaveRemoved = useStableCallback((id: string) => {
    chat.forgetSession(id);
    if (id === chat.sessionId) select();
  });
  const remove = async (id: string) => {
    const isRemoved = await list.remove(id);
    if (isRemoved) leaveRemoved(id);
    return isRemoved;
  };

  const managed: SessionHeaderModel = {
    ...host,
    scopeKey,
    currentId: chat.sessionId,
    items: host?.items ?? list.sessions,
    isLoading: host?.isLoading ?? list.isLoading,
    error: host?.error ?? (list.error && localizeBotError(list.error).message),
    onOpenHistory() {
      host?.onOpenHistory?.();
      void list.refresh();
    },
    onSelect(id) {
      select(id);
      host?.onSelect(id);
    },
    onNew() {
      select();
      host?.onNew();
    },
    onRename: host ? host.onRename : list.rename,
    onRemove: host ? host.onRemove : remove,
  };
  const hosted = host && { ...host, scopeKey, items: host.items ?? [] };
  return { sessions: enabled ? managed : hosted, switching, refreshSessions: list.refresh };
}

/** Returns the list's identity. Without a host's scope key, the host's callbacks stand for it. */
function useSessionScopeKey(refresh: unknown, host: HostSessionControl | undefined): object {
  const scopeKey = host?.scopeKey;
  const rename = scopeKey === undefined && host?.onRename;
  const remove = scopeKey === undefined && host?.onRemove;
  return useMemo(() => ({ refresh, scopeKey, rename, remove }), [refresh, scopeKey, rename, remove]);
}
