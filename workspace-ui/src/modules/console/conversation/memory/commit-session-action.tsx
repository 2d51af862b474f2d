import { lineIcon, solidIcon } from '@ui-base/icons/line-art';
import type { HalvetBotMessage, MessageAction } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { botMemoryLabel } from '@workspace-ui/components/halvet-bot/texts/bot-memory-label';

export const COMMIT_ACTION_KEY = 'commit-session';

export type CommitStatus = NonNullable<MessageAction['status']>;

const MemoryCommitIcon = lineIcon(
  16,
  'M10.5 14.4v-2h1.2a1 1 0 0 0 1-1V9.6l1.4-.6-1.4-2.6a5.3 5.3 0 1 0-8.4 4.8v3.2M6 5.8a1.5 1.5 0 1 1 2.2 1.3c-.4.2-.7.5-.7 1m0 1.8v.1',
  { strokeWidth: 1.2 },
);
const CommitDoneIcon = solidIcon(
  16,
  'M8 1a7 7 0 1 0 0 14A7 7 0 0 0 8 1m3.6 5.1-4.4 4.8-2.8-2.8.9-.9 1.9 1.8 3.5-3.8z',
);

export function withCommitAction(message: HalvetBotMessage, status: CommitStatus): HalvetBotMessage {
  const Icon = status === 'success' ? CommitDoneIcon : MemoryCommitIcon;
  const action: MessageAction = {
    key: COMMIT_ACTION_KEY,
    label: botMemoryLabel(status === 'success'),
    status,
    appearance: 'pill',
    icon: <Icon aria-hidden />,
    loading: status === 'pending' || status === 'submitted',
  };
  const messageId = message.id;
  const others = message.actions ?? (message.action ? [{ messageId, action: message.action }] : []);
  return { ...message, actions: [...others, { messageId, action }] };
}
