import { canonicalHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useDraftStore } from '@workspace-ui/context/draft-store';
import type { FileBrowserHandle } from './file-browser-props';
import type { FileBrowserState } from './file-browser-state';

/** Returns the browser's `followMove`. */
export function useMoveFollowing({
  actions,
  currentUri,
  identifyUri,
}: FileBrowserState): FileBrowserHandle['followMove'] {
  const drafts = useDraftStore();
  /** Spells a URI as in a draft's address. */
  const canonical = (uri: string) => canonicalHalvetUri(identifyUri(uri));
  return useStableCallback(async (movedFrom, movedTo) => {
    const from = canonical(movedFrom);
    const to = canonical(movedTo);
    await drafts?.move(from, to);
    const current = currentUri ? canonical(currentUri) : '';
    if (!isSameOrDescendant(current, from)) return;
    // An open editor needs no question: its text is offered at the new place.
    await actions.openResource(to + current.slice(from.length));
  });
}
