import { useObservable } from '@ui-base/state/use-observable';
import { ValueStore } from '@ui-base/state/value-store';
import { useEffect, useMemo } from 'react';

export type CopyFeedbackStatus = 'idle' | 'copied' | 'failed';

export const COPY_FEEDBACK_DURATION_MS = 2000;

/** The state of a copy button. It resets to idle when `source` changes. */
export function useCopyFeedback(source?: unknown) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new source needs a new slot
  const slot = useMemo(() => new CopySlot(), [source]);
  useEffect(() => slot.open(), [slot]);
  return { copy: slot.copy, status: useObservable(slot.status) };
}

/** Runs one copy at a time and shows its outcome for a while, unless the slot has been closed. */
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
      // An exception counts as a failed copy.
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
