import { useObservable } from '@ui-base/state/use-observable';
import { useAnalyticsRef } from '@workspace-ui/analytics/analytics-context';
import { useDraftStore } from '@workspace-ui/context/draft-store';
import { useEffect, useMemo } from 'react';
import { EditingSession, type EditingState } from './editing-session';

export interface PreviewEditing extends EditingState {
  session: EditingSession;
  /** The editor is open with a loaded draft. */
  editing: boolean;
  /** The editor's pane replaces the preview, also while the draft loads or after it failed to. */
  showEditor: boolean;
  saving: boolean;
  /** The draft is being loaded or saved. */
  busy: boolean;
}

/** Keeps one editing session for each context, and ends it when the context changes. */
export function usePreviewEditing(contextIdentity: string): PreviewEditing {
  const analytics = useAnalyticsRef();
  const drafts = useDraftStore();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the context is the session's identity
  const session = useMemo(
    () => new EditingSession((name, params) => analytics.current?.emit(name, params), drafts),
    [contextIdentity, drafts],
  );
  useEffect(() => () => session.close(), [session]);
  const state = useObservable(session.state);
  const { phase } = state;
  return {
    ...state,
    session,
    editing: state.document !== undefined,
    showEditor: phase !== 'idle',
    saving: phase === 'saving',
    busy: phase === 'saving' || phase === 'loading',
  };
}
