/*
 * Coordinates navigations that may have to wait for the user or for a request. Each one takes a
 * signal from `begin`, which aborts the signal before it, and checks its own signal after waiting
 * and before it changes anything. The tree's reveal is cancelled along with the old navigation, so
 * it can't go on expanding towards a place that was left.
 */
import { expandHomeAlias, isHomeUserPair, parentHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { isAbortLikeError } from '@workspace-ui/client/aborted-request';
import type { BrowserTree } from '@workspace-ui/components/directory-tree/use-browser-tree';
import { useCallback, useEffect, useRef } from 'react';
import type { PreviewNavigation } from '../content/use-preview-navigation';
import type { LeaveAnswer, OpenResourceOptions } from './file-browser-state';

export interface TreeNavigationOptions {
  tree: BrowserTree;
  rootUri: string;
  currentUri: string | null;
  previewNavigation: PreviewNavigation;
  confirmLeave(): LeaveAnswer;
  changeUri(uri: string): void;
}

export type NavigationCoordinator = ReturnType<typeof useTreeNavigation>;

/** Makes sure that of several navigations that wait for an answer, only the latest takes place. */
export function useTreeNavigation(options: TreeNavigationOptions) {
  const { tree, rootUri, currentUri, previewNavigation, confirmLeave, changeUri } = options;
  const latest = useRef<AbortController>(undefined);
  useEffect(() => () => latest.current?.abort(), []);

  /** Starts a navigation. Its signal aborts when the next one starts, or when the browser unmounts. */
  const begin = useCallback(() => {
    latest.current?.abort();
    latest.current = new AbortController();
    return latest.current.signal;
  }, []);

  // Beginning a navigation that does nothing also drops one that still waits for its answer.
  const cancelReveal = useStableCallback(() => {
    begin();
    tree.cancelReveal();
  });

  // Staying at the same URI leaves nothing behind, so the question is skipped.
  const confirmNavigation = useStableCallback(
    (uri: string): LeaveAnswer => uri === currentUri || confirmLeave(),
  );

  /** Calls `proceed` when the answer is yes, at once if it is synchronous. */
  const navigateIf = useStableCallback((answer: LeaveAnswer, proceed: () => void) => {
    const signal = begin();
    const finish = (isConfirmed: boolean) => {
      if (!isConfirmed || signal.aborted) return;
      tree.cancelReveal();
      proceed();
    };
    // A synchronous answer is handled without a promise, so the change takes place within the same
    // event.
    if (typeof answer === 'boolean') finish(answer);
    else void answer.then(finish);
  });

  // Changes the URI without a leave question; a caller that needs one has to ask first.
  const openUri = useStableCallback(
    (requested: string, { anchor }: Pick<OpenResourceOptions, 'anchor'> = {}) => {
      const uri = previewNavigation.requestUri(requested);
      cancelReveal();
      previewNavigation.setAnchor(uri, anchor);
      changeUri(uri);
      // A directory is opened itself, and for anything else its parent, so that its row can
      // appear. A URI without a parent is used as it is.
      void tree.openPath(tree.resourceTypeOf(uri) === 'directory' ? uri : (parentHalvetUri(uri) ?? uri));
    },
  );

  const openParent = useStableCallback((uri: string) =>
    navigateIf(confirmNavigation(uri), () => {
      changeUri(uri);
      void tree.open(uri);
    }),
  );

  // Lets isInsideRoot compare the root it was called with to the latest one after its request. If
  // the root was replaced meanwhile, the answer is false.
  const currentRoot = useStableCallback(() => rootUri);
  const isInsideRoot = useStableCallback(async (uri: string, signal: AbortSignal) => {
    if (isSameOrDescendant(tree.identifyUri(uri), tree.identifyUri(rootUri))) return true;
    // Only a pair of URIs that may differ by the home alias is worth a request; other URIs outside
    // the root are refused at once.
    if (!isHomeUserPair(uri, rootUri)) return false;
    try {
      // A change of the user ends the tree's session, which aborts this request.
      const home = await tree.resolveHome(signal);
      return (
        rootUri === currentRoot() &&
        isSameOrDescendant(expandHomeAlias(uri, home), expandHomeAlias(rootUri, home))
      );
    } catch (error) {
      // An aborted request means that the navigation was given up, which counts as outside. Other
      // errors go to the caller.
      if (isAbortLikeError(error)) return false;
      throw error;
    }
  });

  return { begin, cancelReveal, confirmNavigation, navigateIf, openUri, openParent, isInsideRoot };
}
