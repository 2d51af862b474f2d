/*
 * Turns a request for a tab or level into a commit in two steps: the request is checked, and once
 * the user agrees to leave, the commit checks it again. The commits are stable callbacks, so a
 * late answer is judged by the latest tabs and identity and not by those of the render that asked.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { afterConfirmation, type ConfirmLeave } from '../editing/use-discard-confirmation';
import type { PreviewEditing } from '../editing/use-preview-editing';
import type { PreviewTab } from '../model/preview-tab';
import type { TabSelection } from './use-displayed-tab';

interface TabNavigationOptions {
  tabs: readonly PreviewTab[];
  selection: TabSelection;
  editing: PreviewEditing;
  confirmLeave: ConfirmLeave;
  onActiveKeyChange?(key: string): void;
}

/** Switches tabs and levels, after asking about an unsaved draft. */
export function useTabNavigation(options: TabNavigationOptions) {
  const { tabs, selection, editing, confirmLeave, onActiveKeyChange } = options;
  const { tab, contextIdentity } = selection;
  const emit = useEmitEvent();
  const isSelectable = (key: string) =>
    tabs.some((candidate) => candidate.key === key && !candidate.disabled);
  // The user may answer the question long after it was asked, so each commit checks again.
  const mayLeave = (askedIn: string) => askedIn === contextIdentity;

  const commitTab = useStableCallback((key: string, askedIn: string): boolean => {
    if (!mayLeave(askedIn) || !isSelectable(key)) return false;
    // The keys are equal when the requested key had no tab and the first tab was shown in its
    // place. The file on screen then stays, so its draft does too.
    if (key !== tab.key) editing.session.discard();
    emit('file_preview_tab_change');
    selection.rememberTab(key);
    onActiveKeyChange?.(key);
    return true;
  });

  const commitLevel = useStableCallback((key: string, askedIn: string): boolean => {
    if (!mayLeave(askedIn) || tab.kind === 'content') return false;
    if (!tab.levels?.some((level) => level.key === key && !level.disabled)) return false;
    // When the host controls the level, the request is only passed on. The draft is kept until a
    // new `activeLevelKey` arrives and changes the context identity.
    if (tab.activeLevelKey === undefined) {
      editing.session.discard();
      selection.rememberLevel(key);
    }
    if (tab.kind === 'file') tab.onLevelChange?.(key);
    else tab.onActiveLevelChange?.(key);
    return true;
  });

  return {
    selectTab(key: string): boolean {
      // If the host asked for "b", which no tab has, and "a" is shown instead, choosing "a" still
      // counts as a change and reaches the host.
      const isCurrent = key === tab.key && key === selection.requestedKey;
      if (isCurrent || !isSelectable(key)) return false;
      return afterConfirmation(key === tab.key || confirmLeave(), () => commitTab(key, contextIdentity));
    },
    selectLevel(key: string): void {
      if (editing.phase === 'loading' || key === selection.levelKey) return;
      afterConfirmation(confirmLeave(), () => commitLevel(key, contextIdentity));
    },
  };
}
