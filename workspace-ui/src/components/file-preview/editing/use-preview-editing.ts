import { useObservable } from '@ui-base/state/use-observable';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { useAnalyticsRef } from '@workspace-ui/analytics/analytics-context';
import { useDraftStore } from '@workspace-ui/context/draft-store';
import { useLeavingWork } from '@workspace-ui/context/leaving-context';
import { WriteOutcomesContext } from '@workspace-ui/context/write-outcomes-context';
import { useContext, useEffect, useMemo } from 'react';
import { EditingSession, type EditingState } from './editing-session';

export interface PreviewEditing extends EditingState {
  session: EditingSession;
  /** The editor is open with a loaded draft. */
  editing: boolean;
  /** The editor's pane replaces the preview, also while the draft loads or after it failed to. */
  showEditor: boolean;
  /** The draft can't be edited now. */
  busy: boolean;
}

/** Keeps one editing session for each context, and ends it when the context changes. */
export function usePreviewEditing(contextIdentity: string): PreviewEditing {
  const analytics = useAnalyticsRef();
  const drafts = useDraftStore();
  const tellOutcome = useContext(WriteOutcomesContext);
  const isActive = useSurfaceActive();
  const isShown = useStableCallback(() => isActive);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the context is the session's identity
  const session = useMemo(
    () =>
      new EditingSession(
        (name, params) => analytics.current?.emit(name, params),
        drafts,
        tellOutcome,
        isShown,
      ),
    [contextIdentity, drafts, tellOutcome, isShown],
  );
  useEffect(() => () => session.close(), [session]);
  useLeavingWork(session.finishSave);
  const state = useObservable(session.state);
  const { phase } = state;
  return {
    ...state,
    session,
    editing: state.document !== undefined,
    showEditor: phase !== 'idle',
    busy: phase === 'closing' || phase === 'loading',
  };
}
