import { useEffect, useRef, useState } from 'react';
import type { EditingSession } from './editing-session';

/** `isAgreed` leaves the draft without a question. */
export type ConfirmLeave = (isAgreed?: boolean) => boolean | Promise<boolean>;

export interface DiscardConfirmation {
  confirm: ConfirmLeave;
  /** The question is on screen. */
  open: boolean;
  answer(discard: boolean): void;
}

/** Most saves end sooner, and leave nothing to ask. */
const SHORT_SAVE_MS = 500;

/** The question changes when a save ends. Who presses sooner after that has read only the earlier one. */
const READING_MS = 500;

/** Asks the user before an unsaved draft is left. The end of the session answers an open question with no. */
export function useDiscardConfirmation(session: EditingSession): DiscardConfirmation {
  const pending = useRef<(discard: boolean) => void>(undefined);
  const changedAt = useRef(0);
  const [open, setOpen] = useState(false);

  const answer = (discard: boolean) => {
    if (discard) session.abandon();
    pending.current?.(discard);
    pending.current = undefined;
    setOpen(false);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: `answer` only touches a ref and a state setter
  useEffect(() => () => answer(false), [session]);

  const confirm = (isAgreed = false) => {
    const { phase, dirty, saving } = session.state.getSnapshot();
    if (phase === 'asking-note' || pending.current) return false;
    if (isAgreed) session.abandon();
    if (isAgreed || !(dirty || saving)) return true;
    const answered = new Promise<boolean>((resolve) => {
      pending.current = resolve;
    });
    if (saving) askDuringSave(answered);
    else setOpen(true);
    return answered;
  };

  /** The end of the save is an answer, too, unless the user has typed on. */
  const askDuringSave = (answered: Promise<boolean>) => {
    const timer = setTimeout(() => setOpen(true), SHORT_SAVE_MS);
    const unsubscribe = session.state.subscribe(() => {
      const { saving, problem, dirty } = session.state.getSnapshot();
      if (saving) return;
      if (problem || !dirty) return answer(!problem);
      stop();
      changedAt.current = performance.now();
      setOpen(true);
    });
    const stop = () => {
      clearTimeout(timer);
      unsubscribe();
    };
    void answered.then(stop);
  };

  const isRead = () => performance.now() - changedAt.current > READING_MS;
  return { confirm, open, answer: (discard) => (!discard || isRead()) && answer(discard) };
}

/** Runs `leave` now or once the user agrees. Returns its result when it ran at once, else false. */
export function afterConfirmation(answer: boolean | Promise<boolean>, leave: () => boolean): boolean {
  if (typeof answer === 'boolean') return answer && leave();
  void answer.then((agreed) => agreed && leave());
  return false;
}
