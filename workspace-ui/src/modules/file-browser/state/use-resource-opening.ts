/*
 * Brings URIs given by the host, as a prop or through `openResource`, into view. The tree first
 * reveals the URI, then a state change causes a render, and only the layout effect after it
 * scrolls, since the row has to exist by then. One pending entry is shared by both ways, so a
 * newer request settles the older one with false.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { FileTreeHandle } from '@workspace-ui/components/file-tree/file-tree-props';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { displayedUriOf } from '../content/use-preview-navigation';
import type { FileBrowserProps } from './file-browser-props';
import type { FileBrowserState, OpenResourceOptions } from './file-browser-state';

/**
 * `settle` resolves the promise of whoever asked; true means that the tree was scrolled to the
 * URI.
 */
interface PendingOpen {
  uri: string;
  settle(isShown: boolean): void;
}

/** Opens URIs that come from outside the tree, and scrolls to their rows once these are rendered. */
export function useResourceOpening(
  host: FileBrowserProps,
  browser: FileBrowserState,
  rootUri: string,
  takeEcho: (uri: string | null | undefined) => boolean,
) {
  const { actions, identifyUri, currentUri, selectedId } = browser;
  const treeRef = useRef<FileTreeHandle>(null);
  const scrollRef = useRef<HTMLDivElement>(null);
  const pending = useRef<PendingOpen>(undefined);
  const [revealed, setRevealed] = useState<PendingOpen>();

  const scrollWhenRevealed = (uri: string, revealing: Promise<boolean>) =>
    new Promise<boolean>((settle, reject) => {
      const open = { uri, settle };
      pending.current?.settle(false);
      pending.current = open;
      // A reveal that finds nothing, or that a newer request has overtaken, settles with false and
      // never scrolls.
      revealing.then(
        (isFound) => (isFound && pending.current === open ? setRevealed(open) : settle(false)),
        reject,
      );
    });

  const scrollTo = useEffectEvent((uri: string): boolean => {
    // The user may have moved on before the row was rendered, and the tree must then not jump to
    // the old place.
    if (!currentUri || identifyUri(currentUri) !== identifyUri(uri)) return false;
    // The root is not scrolled to as a row; the tree is moved to its top instead.
    if (identifyUri(uri) !== identifyUri(rootUri)) return treeRef.current?.scrollToRow(selectedId!) === true;
    const tree = scrollRef.current?.querySelector('[role="tree"]');
    tree?.scrollTo({ top: 0 });
    return Boolean(tree);
  });
  useLayoutEffect(() => revealed?.settle(scrollTo(revealed.uri)), [revealed]);
  useEffect(() => () => pending.current?.settle(false), []);

  const follow = useEffectEvent((uri: FileBrowserProps['uri'], isInitial: boolean) => {
    const restoresExpansion = Boolean(host.defaultExpansionSnapshot ?? host.defaultExpandedUris);
    // The first URI is followed only if the host wants it revealed or restores an expansion. Later
    // ones are skipped when they merely repeat what the browser has just reported.
    if (isInitial ? !host.revealInitialUri && !restoresExpansion : takeEcho(uri)) return;
    actions.cancelReveal();
    pending.current?.settle(false);
    if (!uri) return;
    const isPassive = isInitial && !host.revealInitialUri;
    // A listing that fails on the way shows in the tree.
    scrollWhenRevealed(uri, actions.reveal(uri, isPassive)).catch(() => {});
  });
  const [initialUri] = useState(host.uri);
  const hasMoved = useRef(false);
  useEffect(() => {
    // Once the URI has differed from the first one this stays true, so a return to the first URI
    // counts as a navigation. A repeated effect with an unchanged URI still counts as initial.
    hasMoved.current ||= host.uri !== initialUri;
    follow(host.uri, !hasMoved.current);
  }, [host.uri, initialUri]);

  const lastRequest = useRef<object>(undefined);
  const openResource = useStableCallback(async (uri: string, options: OpenResourceOptions = {}) => {
    const request = {};
    lastRequest.current = request;
    const displayed = displayedUriOf(uri);
    // Each call leaves its own object in the ref. If another call came while the user was being
    // asked, the objects differ and the older call gives up.
    if (!(await browser.confirmNavigation(displayed)) || lastRequest.current !== request) return false;
    const opening = actions.openResource(uri, options);
    return options.reveal === false ? opening : scrollWhenRevealed(displayed, opening);
  });

  return { openResource, treeRef, scrollRef };
}
