import { App } from 'antd';
import { useMemo } from 'react';
import type { ActionOutcome } from './action-outcome';

/** Says at the top of the window, for a moment, how an action ended. */
export function useNotice() {
  const { message } = App.useApp();
  return useMemo(() => {
    const notify = ({ ok, text }: ActionOutcome) => void message[ok ? 'success' : 'error'](text);
    return {
      notify,
      /** For what shows by itself when it succeeds. */
      notifyFailure: (action: Promise<unknown>) =>
        void action.catch(({ message: text }: Error) => notify({ ok: false, text })),
    };
  }, [message]);
}
