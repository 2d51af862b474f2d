import './notices.css';
import type { ActionOutcome } from '@renderer/state/action-outcome';
import { message, notification } from 'antd';
import { createContext, type ReactNode, useContext, useMemo } from 'react';

type ToastType = 'info' | 'success' | 'warning' | 'error';

/** A message that stays until the user closes it. A new one with the same key replaces it. */
interface LastingNotice {
  key: string;
  title: string;
  content: ReactNode;
}

interface Notices {
  toast: (type: ToastType, text: string, seconds?: number) => void;
  /** Reports an outcome, unless the user stayed with unsaved text. */
  notify: (outcome: ActionOutcome) => void;
  /** Shows a toast only on failure, for an action whose success is visible anyway. */
  notifyFailure: (action: Promise<unknown>) => void;
  /** Reports a failure in a corner of the window, where it doesn't cover the page. */
  keepFailure: (notice: LastingNotice) => void;
  closeFailure: (key: string) => void;
}

// Toasts stack on top of each other, so that they don't cover the page.
const TOASTS = { duration: 3, stack: { threshold: 1 } };

// Below the heads of the page's panels, whose buttons stay free.
const NOTICES = { placement: 'topRight', top: 92 } as const;

const NoticesContext = createContext<Notices>({
  ...toastsOf(() => {}),
  keepFailure: () => {},
  closeFailure: () => {},
});

/** Shows the outcomes of actions as toasts at the top of the window. */
export function NoticesProvider({ children }: { children: ReactNode }) {
  const [toasts, toastList] = message.useMessage(TOASTS);
  const [corner, cornerList] = notification.useNotification(NOTICES);
  const notices = useMemo((): Notices => {
    let last = { text: '', close: () => {} };
    const toast: Notices['toast'] = (type, text, duration = TOASTS.duration) => {
      // A repeated message replaces its previous toast.
      if (text === last.text) last.close();
      last = { text, close: toasts.open({ type, content: text, duration }) };
    };
    const keepFailure: Notices['keepFailure'] = ({ key, title, content }) =>
      corner.error({
        key,
        title,
        description: content,
        duration: false,
        className: 'kx-lasting-notice',
      });
    const { notify, ...others } = toastsOf(toast);
    return {
      ...others,
      // Further lines say what to do, which takes longer than a toast stays.
      notify(outcome) {
        const [title = '', ...instructions] = outcome.text.split('\n');
        if (outcome.ok || instructions.length === 0) return notify(outcome);
        keepFailure({ key: title, title, content: <pre>{instructions.join('\n')}</pre> });
      },
      keepFailure,
      closeFailure: (key) => corner.destroy(key),
    };
  }, [toasts, corner]);
  return (
    <NoticesContext value={notices}>
      {toastList}
      {cornerList}
      {children}
    </NoticesContext>
  );
}

export const useNotices = (): Notices => useContext(NoticesContext);

function toastsOf(toast: Notices['toast']): Omit<Notices, 'keepFailure' | 'closeFailure'> {
  return {
    toast,
    notify: ({ ok, text, stayed }) => stayed || toast(ok ? 'success' : 'error', text),
    notifyFailure: (action) => void action.catch(({ message: text }: Error) => toast('error', text)),
  };
}
