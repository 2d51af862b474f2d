import { Button } from '@ui-base/controls/primitives/button';
import { classNames } from '@ui-base/text/class-names';
import type { MessageActionEntry } from '../model/bot-message';
import { useMessageEnvironment } from '../parts/message-context';

export function MessageActions({ actions }: { actions: readonly MessageActionEntry[] }) {
  const { onMessageAction } = useMessageEnvironment();
  if (actions.length === 0) return null;
  return (
    <div className="kx-halvet-bot__message-actions">
      {actions.map(({ messageId, action }) => (
        <Button
          key={`${messageId}:${action.key}`}
          size="small"
          className={classNames(
            'kx-halvet-bot__message-action kx-inline-button',
            action.status === 'success' && 'kx-halvet-bot__message-action--success',
            action.appearance === 'pill' && 'kx-halvet-bot__message-action--pill',
          )}
          loading={action.loading}
          disabled={
            Boolean(action.disabledReason) || action.status === 'pending' || action.status === 'success'
          }
          title={action.disabledReason}
          onClick={() => onMessageAction(messageId, action.key)}
        >
          {action.icon}
          {action.label ?? action.key}
        </Button>
      ))}
    </div>
  );
}
