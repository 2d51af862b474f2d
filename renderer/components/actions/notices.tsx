import type { ActionOutcome } from '@renderer/state/action-outcome';
import { message } from 'antd';
import { createContext, type ReactNode, useContext, useMemo } from 'react';

type ToastType = 'info' | 'success' | 'warning' | 'error';

interface Notices {
  toast: (type: ToastType, text: string, seconds?: number) => void;
  notify: (outcome: ActionOutcome) => void;
  /** Shows a toast only on failure, for an action whose success is visible anyway. */
  notifyFailure: (action: Promise<unknown>) => void;
}

// Toasts stack on top of each other, so that they don't cover the page.
const TOASTS = { duration: 3, stack: { threshold: 1 } };

const NoticesContext = createContext(noticesOf(() => {}));

/** Shows the outcomes of actions as toasts at the top of the window. */
export function NoticesProvider({ children }: { children: ReactNode }) {
  const [toasts, toastList] = message.useMessage(TOASTS);
  const notices = useMemo(() => {
    let last = { text: '', close: () => {} };
    return noticesOf((type, text, duration = TOASTS.duration) => {
      // A repeated message replaces its previous toast.
      if (text === last.text) last.close();
      last = { text, close: toasts.open({ type, content: text, duration }) };
    });
  }, [toasts]);
  return (
    <NoticesContext value={notices}>
      {toastList}
      {children}
    </NoticesContext>
  );
}

export const useNotices = (): Notices => useContext(NoticesContext);

function noticesOf(toast: Notices['toast']): Notices {
  return {
    toast,
    notify: ({ ok, text }) => toast(ok ? 'success' : 'error', text),
    notifyFailure: (action) => void action.catch(({ message: text }: Error) => toast('error', text)),
  };
}
