import { useEffect, useRef, useState } from 'react';

/** A new object for every failure, so that a repeated error is shown again. */
export interface SubmitFailure {
  cause: unknown;
}

/** Runs a form's submission, one at a time. The signal aborts on unmount and on `stop`, and later results are dropped. */
export function useSubmission() {
  const lifetime = useRef<AbortSignal>(undefined);
  const running = useRef<AbortController>(undefined);
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<SubmitFailure>();

  useEffect(() => {
    const controller = new AbortController();
    lifetime.current = controller.signal;
    return () => controller.abort();
  }, []);

  async function run(work: (signal: AbortSignal) => unknown): Promise<void> {
    if (!lifetime.current || lifetime.current.aborted || running.current) return;
    const controller = new AbortController();
    const signal = AbortSignal.any([lifetime.current, controller.signal]);
    running.current = controller;
    setBusy(true);
    setFailure(undefined);
    try {
      await work(signal);
    } catch (cause) {
      if (!signal.aborted) setFailure({ cause });
    } finally {
      running.current = undefined;
      setBusy(false);
    }
  }

  return { busy, failure, setFailure, run, stop: () => running.current?.abort() };
}
