import { useObservable } from '@ui-base/state/use-observable';
import { ValueStore } from '@ui-base/state/value-store';
import { useEffect, useMemo } from 'react';

export type CopyFeedbackStatus = 'idle' | 'copied' | 'failed';

export const COPY_FEEDBACK_DURATION_MS = 2000;

/** The state behind a copy button. `source` says what is copied: another source starts idle. */
export function useCopyFeedback(source?: unknown) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the source is the slot's identity
  const slot = useMemo(() => new CopySlot(), [source]);
  useEffect(() => slot.open(), [slot]);
  return { copy: slot.copy, status: useObservable(slot.status) };
}

/** One copy at a time; its outcome shows for a while, unless nobody looks any more. */
class CopySlot {
  readonly status = new ValueStore<CopyFeedbackStatus>('idle');
  #open = false;
  #pending = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  open(): () => void {
    this.#open = true;
    return () => {
      this.#open = false;
      clearTimeout(this.#timer);
    };
  }

  readonly copy = async (action: () => unknown): Promise<void> => {
    if (!this.#open || this.#pending) return;
    this.#pending = true;
    this.#show('idle');
    let done = false;
    try {
      done = Boolean(await action());
    } catch {
      // A copy that throws has failed like any other.
    }
    this.#pending = false;
    if (!this.#open) return;
    this.#show(done ? 'copied' : 'failed');
    this.#timer = setTimeout(() => this.#show('idle'), COPY_FEEDBACK_DURATION_MS);
  };

  #show(status: CopyFeedbackStatus): void {
    clearTimeout(this.#timer);
    this.status.set(status);
  }
}
