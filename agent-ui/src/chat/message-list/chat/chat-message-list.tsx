/*
 * Builds the chat view from a keyed `Conversation` and an optional side menu, which both scroll
 * through one `ChatCommands`. That object outlives a change of conversation, while the pager, the
 * turn anchor state and the location store start anew with each list key. In a commit, the
 * commands get their new input first, then the layout effects of the children run, and only then
 * does `reconcile` look for an awaited item. Scroll locations come up from `MessageList` and go on
 * to the pager, the store that the button reads, and the host.
 */
import './chat-message-list.css';
import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import { useObservable } from '@ui-base/state/use-observable';
import { ValueStore } from '@ui-base/state/value-store';
import { classNames } from '@ui-base/text/class-names';
import {
  type RefObject,
  useImperativeHandle,
  useInsertionEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { type KeyIndex, listKeyIdentity, useKeyIndex } from '../list-keys';
import { MessageList } from '../message-list';
import { DEFAULT_ITEM_SIZE, type MessageListHandle } from '../message-list-props';
import type { ScrollLocation, ScrollResult } from '../scroll-types';
import { ChatMessageListSideMenu } from '../side-menu/side-menu';
import { useMeasuredHeight } from '../use-measured-height';
import { ChatCommands } from './chat-commands';
import type { ChatMessageListProps } from './chat-message-list-props';
import { Pager } from './pager';
import { ScrollToLatestButton } from './scroll-to-latest';
import { PagingIndicator, StateSurface } from './state-surfaces';
import { useTurnAnchor } from './use-turn-anchor';

/**
 * Height of the runway in pixels for as long as no measured height is available.
 */
const UNMEASURED_RUNWAY = 1024;

/** The message list of a conversation with an agent: turn anchoring, paging, a button to the end and a side menu. */
export function ChatMessageList<Item>(props: ChatMessageListProps<Item>) {
  const { listKey, items, getItemKey, sideMenu, active = true } = props;
  const { getPrefixCls } = useViewerConfig();
  const keys = useKeyIndex(items, getItemKey);
  const list = useRef<MessageListHandle>(null);
  const input = { listKey, keys, active, resolver: props.missingKeyResolver };
  // Created once with the input of the first render; later renders assign `commands.input`
  // instead, so the handle keeps its identity.
  const [commands] = useState(() => new ChatCommands(() => list.current, input));
  // Turn anchoring issues commands from a child's layout effect, which runs before those of this component.
  useInsertionEffect(() => {
    commands.input = input;
  });
  // Has no dependency list on purpose: a pending scroll must be checked against the keys of each
  // commit.
  useLayoutEffect(() => commands.reconcile());
  // Without this, a caller waiting for an item could hear nothing until the timeout.
  useLayoutEffect(() => () => commands.cancelResolution('unmount'), [commands]);
  // The host gets the wrapping handle rather than that of the inner list, so its calls can ask for
  // missing items and the handle survives a change of conversation.
  useImperativeHandle(props.ref, () => commands.handle, [commands]);

  // `true` stands for a menu with default options; `false` and `undefined` give no menu.
  const menu = sideMenu === true ? {} : sideMenu || undefined;
  return (
    <div
      className={classNames(props.className, getPrefixCls('message-list-chat-message-list-appearance-1'))}
      style={{ flexDirection: menu?.side === 'left' ? 'row-reverse' : 'row', ...props.style }}
      data-chat-message-list=""
    >
      <Conversation key={listKeyIdentity(listKey)} chat={props} keys={keys} list={list} commands={commands} />
      {menu && (
        <ChatMessageListSideMenu
          {...menu}
          items={items}
          getItemKey={getItemKey}
          navigationKey={listKey}
          active={active && menu.active !== false}
          scrollToKey={commands.handle.scrollToKey}
        />
      )}
    </div>
  );
}

interface ConversationProps<Item> {
  chat: ChatMessageListProps<Item>;
  keys: KeyIndex;
  /**
   * Filled by the `MessageList` inside and read by `ChatCommands`, which is created further out.
   */
  list: RefObject<MessageListHandle | null>;
  commands: ChatCommands;
}

/** Holds everything that starts anew with each list key. */
function Conversation<Item>({ chat, keys, list, commands }: ConversationProps<Item>) {
  const {
    listKey,
    pagination,
    slots,
    active = true,
    initialLoading = false,
    scrollToLatestButton = {},
  } = chat;
  const { getPrefixCls } = useViewerConfig();
  const [contentRef, contentHeight = UNMEASURED_RUNWAY] = useMeasuredHeight();
  const turn = useTurnAnchor(chat, keys, commands.handle);
  const [locations] = useState(() => new ValueStore<ScrollLocation | undefined>(undefined));
  // Takes a function because this conversation's list isn't mounted yet when the pager is created
  // during render.
  const [pager] = useState(() => new Pager(() => list.current?.getScrollLocation()));
  // Runs after the layout effects of the list inside, and on each commit, so that new keys can
  // start or end a load.
  useLayoutEffect(() => pager.update({ listKey, keys: keys.keys, active, pagination }));
  // Aborts the loads of a conversation that is being left, so that the pager ignores their late
  // answers.
  useLayoutEffect(() => () => pager.stop(), [pager]);
  // Turns `followOutput` off below while a page after the end loads, so that its items aren't
  // followed like new output.
  const isPagingEnd = useObservable(pager.suppressesFollow);

  // If the opening doesn't settle, paging waits until the user scrolls. The turn anchor is told of
  // any result, because it stays idle until the opening has ended.
  const onOpened = (result: ScrollResult) => {
    if (result.status === 'settled') pager.engage();
    turn.onOpened(result);
    chat.onInitialTargetSettled?.(result);
  };
  const onLocation = (location: ScrollLocation) => {
    const { owner, direction } = location.activity;
    // A reader who scrolls has taken over, so a scroll still waiting for its item must not move
    // the list later.
    if (owner === 'user') commands.cancelResolution('user-input');
    pager.onLocation(location);
    // Moving up gives up following the end, which brings back the runway if a turn is still held
    // at the top.
    if (owner === 'user' && direction === 'toward-start') turn.setFollowsEnd(false);
    locations.set(location);
    chat.onScrollLocationChange?.(location);
  };

  // The runway lets the anchor reach the top while little follows it.
  const runway = turn.holdsTop && (
    <div style={{ height: contentHeight }} aria-hidden="true" data-chat-message-list-turn-runway="" />
  );
  // In the list's props, the spread of `chat` comes first so that those after it win. The host's
  // `ref`, `className` and `style` belong to the outer component and must not reach the inner list
  // as well. Following is off while a turn is held at the top, as it would pull the anchor away.
  return (
    <div
      ref={contentRef}
      className={getPrefixCls('message-list-chat-message-list-appearance-2')}
      data-chat-message-list-content=""
    >
      <MessageList
        {...chat}
        ref={list}
        className={getPrefixCls('message-list-chat-message-list-appearance-3')}
        style={undefined}
        itemClassName={chat.itemClassName ?? getPrefixCls('message-list-chat-message-list-1')}
        estimateItemSize={chat.estimateItemSize ?? (() => DEFAULT_ITEM_SIZE)}
        followOutput={turn.holdsTop || isPagingEnd ? false : chat.followOutput}
        initialTarget={turn.initialTarget}
        ariaBusy={
          chat.ariaBusy || initialLoading || pagination?.before?.isLoading || pagination?.after?.isLoading
        }
        emptyState={
          <StateSurface
            loading={initialLoading}
            loadingState={chat.initialLoadingState}
            emptyState={chat.emptyState}
          />
        }
        slots={
          runway
            ? {
                ...slots,
                footer: (
                  <>
                    {slots?.footer}
                    {runway}
                  </>
                ),
              }
            : slots
        }
        onInitialTargetSettled={onOpened}
        onScrollLocationChange={onLocation}
      />
      {keys.keys.length > 0 && (
        <>
          <PagingIndicator direction="before" edge={pagination?.before} />
          <PagingIndicator direction="after" edge={pagination?.after} />
        </>
      )}
      {scrollToLatestButton && (
        <ScrollToLatestButton
          options={scrollToLatestButton}
          active={active}
          locations={locations}
          scrollToEnd={commands.handle.scrollToEnd}
          onFollowChange={turn.setFollowsEnd}
        />
      )}
    </div>
  );
}
