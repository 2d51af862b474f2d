import { useEffect, useRef, useState } from 'react';

/** A new object for every failure, so that a repeated error is shown again. */
export interface SubmitFailure {
  cause: unknown;
}

/** Runs a form's submission, one at a time. The signal aborts on unmount, and later results are dropped. */
export function useSubmission() {
  const lifetime = useRef<AbortSignal>(undefined);
  const isRunning = useRef(false);
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<SubmitFailure>();

  useEffect(() => {
    const controller = new AbortController();
    lifetime.current = controller.signal;
    return () => controller.abort();
  }, []);

  async function run(work: (signal: AbortSignal) => unknown): Promise<void> {
    const signal = lifetime.current;
    if (!signal || signal.aborted || isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    setFailure(undefined);
    try {
      await work(signal);
    } catch (cause) {
      if (!signal.aborted) setFailure({ cause });
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }

  return { busy, failure, setFailure, run };
}
