/*
 * Chooses between a loading indicator, a failure notice with a reload button, and undefined, which
 * leaves the message list in place.
 */
import './conversation-history-state.css';
import { Button } from '@ui-base/controls/primitives/button';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { MessageListLoading } from '@workspace-ui/components/halvet-bot/list/message-list-loading';
import { translate } from '@workspace-ui/i18n/translate';
import type { ReactNode } from 'react';
import type { ConsoleChat } from './use-console-chat';

/** Returns what replaces the message list while a history is loading or has failed to load. */
export function conversationHistoryState(chat: ConsoleChat, switching: boolean): ReactNode {
  const isEmpty = chat.messages.length === 0;
  // A switch replaces even a filled list, whereas plain loading does so only while there are no
  // messages.
  if (switching || (chat.status === 'loading' && isEmpty)) {
    return <MessageListLoading label={translate('console_feedback_history_loading', '正在加载会话…')} />;
  }
  // A failure takes over only for an existing session with nothing to show, so messages already
  // present stay visible after an error.
  if (chat.status !== 'error' || !chat.sessionId || !isEmpty) return undefined;
  return (
    <EmptyState
      className="kx-console__history-state"
      size="compact"
      illustration="load-failed"
      title={translate('console_feedback_history_failed', '会话加载失败')}
      action={
        <Button size="small" variant="secondary" onClick={chat.reload}>
          {translate('console_feedback_retry_history', '重试')}
        </Button>
      }
    />
  );
}
