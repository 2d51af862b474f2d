import './message-notices.css';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { message } from 'antd';
import { type ReactNode, useEffect, useEffectEvent, useMemo } from 'react';
import { feedbackLabels } from './requests/feedback-labels';

export type MessageKind = 'info' | 'success' | 'warning' | 'error';

interface MessageNotice {
  content: ReactNode;
  /** A message with the same id replaces the earlier one. */
  id?: string;
  /** Milliseconds, 3000 by default. 0 disables the timer. */
  duration?: number;
  closable?: boolean;
  icon?: ReactNode;
  onClose?(): void;
}

type Close = () => void;
type ShowMessage = (kind: MessageKind, notice: MessageNotice) => Close;

const DEFAULT_DURATION_MS = 3000;

/**
 * Returns a function that shows a toast, the holder element to render, and a function that closes all toasts.
 */
export function useMessageNotices(): [show: ShowMessage, holder: ReactNode, closeAll: Close] {
  const [api, holder] = message.useMessage();
  const [show, closeAll] = useMemo(() => {
    const open = new Map<string, Close>();

    const showNotice: ShowMessage = (kind, notice) => {
      const { id = crypto.randomUUID(), content, duration = DEFAULT_DURATION_MS, closable, icon } = notice;
      open.get(id)?.();
      const close = () => {
        hide();
        end();
      };
      // antd calls `onClose` only when a toast closes by itself.
      const end = () => {
        if (open.get(id) !== close) return;
        open.delete(id);
        notice.onClose?.();
      };
      const hide: Close = api[kind]({
        icon,
        duration: duration / 1000,
        content: closable ? <ClosableContent onClose={close}>{content}</ClosableContent> : content,
        onClose: end,
      });
      open.set(id, close);
      return close;
    };
    const closeEach = () => {
      for (const close of [...open.values()]) close();
    };
    return [showNotice, closeEach] as const;
  }, [api]);
  return [show, holder, closeAll];
}

function ClosableContent({ onClose, children }: { onClose: Close; children: ReactNode }) {
  return (
    <span className="kx-message-notice">
      {children}
      <button
        type="button"
        className="kx-message-notice__close"
        aria-label={feedbackLabels().closeNotification}
        onClick={onClose}
      >
        <RemoveIcon width={16} height={16} aria-hidden="true" />
      </button>
    </span>
  );
}

export interface QueuedNotice {
  id: string;
  type: MessageKind;
  content: ReactNode;
}

/** Shows the first notice of the list as a toast, and removes it when it closes. */
export function useNoticeQueue(notices: readonly QueuedNotice[], remove: (id: string) => void): ReactNode {
  const [show, holder] = useMessageNotices();
  const [first] = notices;
  const id = first?.id;
  const showFirst = useEffectEvent(
    (onClose: Close) => first && show(first.type, { content: first.content, closable: true, onClose }),
  );
  const drop = useEffectEvent(remove);
  useEffect(() => {
    if (id === undefined) return;
    let isCurrent = true;
    const close = showFirst(() => isCurrent && drop(id));
    return () => {
      // The owner has already removed it from the list.
      isCurrent = false;
      close?.();
    };
  }, [id]);
  return holder;
}
