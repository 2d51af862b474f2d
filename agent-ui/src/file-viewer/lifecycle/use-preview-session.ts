import { useObservable } from '@ui-base/state/use-observable';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useLayoutEffect, useMemo, useReducer, useRef, useState } from 'react';
import type { PreviewAdmission } from '../admission/preview-admission';
import type { ViewerTranslator } from '../config/viewer-labels';
import type { FileViewerProps, WorkStateName } from '../file-viewer-props';
import type { ViewerError } from '../viewer-props';
import type { ViewerSource } from '../viewer-source';
import type { PreviewInputs } from './load-preview';
import { PreviewSession } from './preview-session';

type Listeners = Pick<FileViewerProps, 'onAdmission' | 'onError' | 'onStateChange'>;

/** Runs one session for the inputs, and a new one when an input changes or the user retries. */
export function usePreviewSession(
  { source: latest, registry, resources, env }: PreviewInputs,
  translate: ViewerTranslator,
  listeners: Listeners,
) {
  const source = useFirstReading(latest);
  const [attempt, retry] = useReducer((count: number) => count + 1, 0);
  const onAdmission = useStableCallback((admission: PreviewAdmission) => listeners.onAdmission?.(admission));
  const onError = useStableCallback((error: ViewerError) => listeners.onError?.(error));
  const confirmation = useMemo(() => ({ source, confirmed: false }), [source]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new attempt needs a new session
  const session = useMemo(
    () =>
      new PreviewSession({ source, registry, resources, env, translate, confirmation, onAdmission, onError }),
    [source, registry, resources, env, translate, confirmation, onAdmission, onError, attempt],
  );
  useLayoutEffect(() => session.start(), [session]);
  useLayoutEffect(() => session.continueWith(latest), [session, latest]);

  const snapshot = useObservable(session.snapshot);
  useStateReports(snapshot.work.state, listeners.onStateChange);
  return { session, snapshot, retry: () => retry() };
}

/** Keeps the source with which a file was opened while later ones are readings of the same file. */
function useFirstReading(source: ViewerSource): ViewerSource {
  const [first, setFirst] = useState(source);
  const isSameFile =
    first === source || (first?.identity !== undefined && first.identity === source?.identity);
  if (!isSameFile) setFirst(source);
  return isSameFile ? first : source;
}

function useStateReports(state: WorkStateName, onStateChange: Listeners['onStateChange']): void {
  const reported = useRef<WorkStateName>(undefined);
  useEffect(() => {
    // Every session begins idle, but to the host only the first one does.
    if (state === reported.current || (state === 'idle' && reported.current)) return;
    reported.current = state;
    onStateChange?.(state);
  }, [state, onStateChange]);
}
