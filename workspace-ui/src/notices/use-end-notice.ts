import { isAbortLikeError } from '@workspace-ui/client/aborted-request';
import { WriteOutcomesContext } from '@workspace-ui/context/write-outcomes-context';
import { translate } from '@workspace-ui/i18n/translate';
import { useContext } from 'react';
import { writeFailureNotice } from './write-failure';

/** The notice for the end of a write that the user doesn't see in place. Without `done`, only a failure is told. */
export interface EndNotice {
  /** Names the write. */
  action: string;
  done?: string;
  failed: string;
}

/** `action` is the title of the dialog that sends the write. */
export const endNoticeOf = (action: string): EndNotice => ({
  action,
  done: translate('feedback_action_done', '“{action}”已完成', { action }),
  failed: translate('feedback_action_failed', '“{action}”失败', { action }),
});

/**
 * Returns a function that waits for a write and returns its result. The user can close the dialog meanwhile: the
 * write goes on, and a notice tells its end.
 */
export function useEndNotice() {
  const tellOutcome = useContext(WriteOutcomesContext);
  return async <T>(write: Promise<T>, isSeen: () => boolean, notice: EndNotice): Promise<T> => {
    const { done } = notice;
    try {
      const result = await write;
      if (done && !isSeen()) tellOutcome({ ok: true, text: done });
      return result;
    } catch (error) {
      const isTold = isSeen() || isAbortLikeError(error);
      if (!isTold) tellOutcome({ ok: false, text: writeFailureNotice(error, notice) });
      throw error;
    }
  };
}
