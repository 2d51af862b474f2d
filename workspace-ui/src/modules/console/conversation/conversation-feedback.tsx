/*
 * Picks at most one error of a chat to show outside the message list. A request error that the
 * list does not show goes before a persistence error, and the title follows that choice. An
 * invalid attachment gets a warning that can be closed instead of the error notification.
 */
import { isKxClientError } from '@workspace-ui/client/kx-client-error';
import { translate } from '@workspace-ui/i18n/translate';
import { ErrorNotification } from '@workspace-ui/notices/requests/error-notification';
import { useNoticeQueue } from '@workspace-ui/notices/use-message-notices';
import { useState } from 'react';
import type { ConsoleChat } from './use-console-chat';

/** Shows the failure that the message list doesn't already show. */
export function ConversationFeedback({ chat }: { chat: ConsoleChat }) {
  const requestError = chat.isErrorListed ? undefined : chat.error;
  const error = requestError ?? chat.persistenceError;
  if (!error) return null;
  if (isKxClientError(error) && error.code === 'BOT_INVALID_ATTACHMENT')
    return <AttachmentRefusal error={error} />;
  const title = requestError
    ? translate('console_feedback_request_failed', '对话请求失败')
    : translate('console_feedback_persist_failed', '保存对话失败');
  return (
    <ErrorNotification title={title} error={error} identity={error}>
      {error.message}
    </ErrorNotification>
  );
}

export function AttachmentRefusal({ error }: { error: Error }) {
  const [closed, setClosed] = useState<Error>();
  const notice = { id: 'attachment', type: 'warning', content: error.message } as const;
  // Closing remembers the error object and not its text, so a new error with the same message is
  // shown again.
  return useNoticeQueue(closed === error ? [] : [notice], () => setClosed(error));
}
