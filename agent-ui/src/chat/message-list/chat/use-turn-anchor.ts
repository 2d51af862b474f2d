/*
 * Decides where the list opens and where it scrolls when a run starts. A run that is already going
 * at the first render supplies the initial target, while a later one is anchored by a layout
 * effect that issues a scroll command. That effect stays idle until the caller has reported the
 * end of the opening through `onOpened`. `handledRuns` keeps a run from being anchored twice, yet
 * lets some failed attempts be repeated when the keys change.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { respectMotionPreference } from '@ui-base/theme/reduced-motion';
import { useLayoutEffect, useState } from 'react';
import type { KeyIndex } from '../list-keys';
import { chooseRestoredState, decidesPosition } from '../list-state';
import type { InitialTarget, MessageListHandle } from '../message-list-props';
import type { ListKey, ScrollCommandOptions, ScrollResult } from '../scroll-types';
import type { ChatMessageListProps, ChatRun, TurnAnchorOptions } from './chat-message-list-props';

type TurnAnchorProps = Pick<
  ChatMessageListProps<unknown>,
  | 'listKey'
  | 'run'
  | 'turnAnchor'
  | 'active'
  | 'initialTarget'
  | 'initialState'
  | 'stateStore'
  | 'missingKeyResolver'
>;

/** While the agent answers, holds the message that started the turn at the top, or the list at its end. */
export function useTurnAnchor(props: TurnAnchorProps, keys: KeyIndex, list: MessageListHandle) {
  const { turnAnchor = {}, active = true } = props;
  // `false` switches anchoring off through `run` below; the empty object only lets the defaults be
  // read.
  const { mode = 'top', behavior = 'instant', offset = 0, clamp = {} } = turnAnchor || {};
  const run = turnAnchor && props.run?.status === 'running' ? props.run : undefined;
  // Keeps what was true at the first render, because later props no longer tell how the list was
  // opened.
  const [opening] = useState(() => ({ runKey: run?.runKey, restored: chooseRestoredState(props) }));
  const [handledRuns] = useState(() => new Set<ListKey>());
  /** Set once the list has opened. `anchoredRun` is the run that the opening itself has anchored. */
  const [ready, setReady] = useState<{ anchoredRun?: ListKey }>();
  /** The run in which the reader has asked to follow the end instead. */
  const [followedRun, setFollowedRun] = useState<ListKey>();

  const hasAnchorItem = keys.indexOf(run?.anchorItemKey) >= 0;
  const scroll: ScrollCommandOptions = { behavior: respectMotionPreference(behavior), cause: 'turn-anchor' };
  const toTop: ScrollCommandOptions = { ...scroll, align: 'start', offset };
  let turnTarget: InitialTarget | undefined;
  // A run that starts later has another key and is left to the effect.
  if (run && run.runKey === opening.runKey) {
    if (mode === 'bottom') turnTarget = { kind: 'end', behavior: scroll.behavior };
    else if (hasAnchorItem) turnTarget = { kind: 'key', key: run.anchorItemKey, options: toTop };
  }

  // The caller has waited for a scroll, so the run is compared again: one that has ended or been
  // replaced gives distance 0.
  const shortenAnchor = useStableCallback(({ runKey, anchorItemKey }: ChatRun) => {
    const distance = runKey === run?.runKey ? clampDistance(list, anchorItemKey, offset, clamp) : 0;
    if (distance) void list.scrollBy(distance, scroll);
  });
  const anchorRun = useStableCallback(async () => {
    if (!run || handledRuns.has(run.runKey)) return;
    // Marked before the wait, or items arriving during the scroll would start the same anchoring
    // again.
    handledRuns.add(run.runKey);
    let result: ScrollResult = { status: 'settled' };
    // If the opening has already anchored this run, only the shortening is left to do.
    if (ready?.anchoredRun !== run.runKey) {
      result = await (mode === 'bottom'
        ? list.scrollToEnd(scroll)
        : list.scrollToKey(run.anchorItemKey, toTop));
    }
    if (result.status === 'settled' && mode === 'top') shortenAnchor(run);
    // An inactive list or an end such as 'timeout' permits another attempt. After any other
    // cancel, for instance by the reader, the run stays handled, so the list doesn't pull them
    // back.
    const mayRetry =
      result.status === 'cancelled' ? result.reason === 'inactive' : result.status !== 'settled';
    if (mayRetry) handledRuns.delete(run.runKey);
  });
  // With a resolver the anchor item needn't be loaded yet, since `scrollToKey` can ask for it.
  const canAnchor = active && ready && (mode === 'bottom' || hasAnchorItem || props.missingKeyResolver);
  const dueRun = canAnchor ? run?.runKey : undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: new items are a reason to retry an attempt that failed
  useLayoutEffect(() => {
    if (dueRun !== undefined) void anchorRun();
  }, [dueRun, keys, anchorRun]);

  return {
    initialTarget: props.initialTarget ?? turnTarget,
    holdsTop: active && mode === 'top' && run !== undefined && followedRun !== run.runKey,
    // Stores the run's key instead of a flag, so the choice doesn't carry over to the next run.
    setFollowsEnd: (follows: boolean) => setFollowedRun(follows ? run?.runKey : undefined),
    onOpened(result: ScrollResult) {
      // The turn's target counts only if neither a host target nor a restored state decided the
      // position; otherwise the effect still has to anchor the run.
      const openedOnTurn =
        result.status === 'settled' &&
        turnTarget &&
        !props.initialTarget &&
        !decidesPosition(opening.restored, keys);
      setReady({ anchoredRun: openedOnTurn ? run?.runKey : undefined });
    },
  };
}

/** Returns how far to scroll so that only the end of a tall anchor item stays in view. */
function clampDistance(
  list: MessageListHandle,
  key: ListKey,
  offset: number,
  clamp: NonNullable<TurnAnchorOptions['clamp']>,
): number {
  const row = list.getItemElement(key)?.getBoundingClientRect();
  const scroller = list.getScrollElement()?.getBoundingClientRect();
  if (!clamp || !row || !scroller) return 0;
  const { tallerThan = 160, visibleHeight = 96 } = clamp;
  // More than 2 pixels off means that the list has moved elsewhere, and shortening would shift the
  // wrong content.
  const isAtAnchor =
    Math.abs(row.top - scroller.top - list.getScrollLocation().viewportStartInset - offset) <= 2;
  // With the defaults, a row of 400 pixels gives 400 - 96 = 304, and one of 160 gives 0. A
  // `visibleHeight` of 200 raises the limit to 200, so the distance can't be negative.
  return isAtAnchor && row.height > Math.max(tallerThan, visibleHeight)
    ? row.height - Math.max(visibleHeight, 0)
    : 0;
}
