/*
 * Renders a whole conversation as plain rows inside one scrolling element. React owns the rows,
 * while a `SimpleScroller` created once per list owns the scroll position; a layout effect after
 * each render passes it the current settings and lets it react to the new size. Rows register
 * their elements by key in a shared map, which the imperative handle uses to find scroll targets.
 */
import './message-list.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { classNames } from '@ui-base/text/class-names';
import { type ReactNode, type Ref, useCallback, useImperativeHandle, useLayoutEffect, useState } from 'react';
import { alignedOffset } from './engine/scroll-geometry';
import { listKeyIdentity, useKeyIndex } from './list-keys';
import { ListRow, rowPlace } from './list-row';
import { type BaseListProps, DEFAULT_AT_END_THRESHOLD } from './message-list-props';
import type { ListKey, ScrollCommandOptions, ScrollPosition } from './scroll-types';
import { SimpleScroller } from './simple-scroller';

/**
 * The scroll commands return nothing, and a key or index without a rendered row leaves the
 * position unchanged.
 */
interface SimpleMessageListHandle {
  scrollToIndex(index: number | 'LAST', options?: ScrollCommandOptions): void;
  scrollToKey(key: ListKey, options?: ScrollCommandOptions): void;
  scrollToEnd(options?: ScrollCommandOptions): void;
  getScrollElement(): HTMLElement | null;
  getItemElement(key: ListKey): HTMLElement | null;
}

export interface SimpleMessageListProps<Item> extends BaseListProps<Item> {
  ref?: Ref<SimpleMessageListHandle>;
  slots?: { header?: ReactNode; footer?: ReactNode };
  onScrollLocationChange?(position: ScrollPosition): void;
}

/** A list for short conversations: it renders every item, opens at the end and follows growth. */
export function SimpleMessageList<Item>(props: SimpleMessageListProps<Item>) {
  // Another `listKey` remounts the list, which brings a new scroller and an empty row map, so the
  // next conversation opens at its end again.
  return <PlainList key={listKeyIdentity(props.listKey)} list={props} />;
}

function PlainList<Item>({ list }: { list: SimpleMessageListProps<Item> }) {
  const {
    items,
    slots = {},
    atEndThreshold = DEFAULT_AT_END_THRESHOLD,
    followOutput = 'auto',
    shortContentAlign = 'end',
  } = list;
  const block = useBlockClass('message-list-simple');
  const { keys } = useKeyIndex(items, list.getItemKey);
  const settings = { atEndThreshold, followOutput, onScrollLocationChange: list.onScrollLocationChange };
  // The initializer runs once, so the scroller and its memory of the reader's position outlive
  // each render. Later settings reach it through the layout effect below.
  const [scroller] = useState(() => new SimpleScroller(settings));
  // Undefined is allowed as a key so that a failed index lookup can be passed straight to `get`,
  // which then finds no row.
  const [rows] = useState(() => new Map<ListKey | undefined, HTMLElement>());
  // Returns the function that removes the entry again. Its identity stays the same across renders
  // because `rows` is never replaced, so a row has no cause to register anew.
  const register = useCallback(
    (key: ListKey, element: HTMLElement) => {
      rows.set(key, element);
      return () => void rows.delete(key);
    },
    [rows],
  );

  // Has no dependency list on purpose: any render may change the height. The settings must be
  // assigned before `layOut`, which reads `followOutput` and the threshold. Running before paint
  // means that an instant jump to the end shows no intermediate position.
  useLayoutEffect(() => {
    scroller.settings = settings;
    scroller.layOut();
  });

  useImperativeHandle(list.ref, () => {
    const scrollToKey = (key: ListKey | undefined, options: ScrollCommandOptions = {}) => {
      const row = rows.get(key);
      if (row && scroller.element)
        scroller.scrollTo(alignedOffset(scroller.element, row, options), options.behavior);
    };
    return {
      scrollToKey,
      // With keys a, b and c, 'LAST' gives c and 1 gives b. An index of 7, or 'LAST' in an empty
      // list, gives undefined and nothing scrolls.
      scrollToIndex: (index, options) => scrollToKey(index === 'LAST' ? keys.at(-1) : keys[index], options),
      scrollToEnd: (options) => scroller.scrollToEnd(options?.behavior),
      getScrollElement: () => scroller.element,
      getItemElement: (key) => rows.get(key) ?? null,
    };
  }, [scroller, rows, keys]);

  // The scroller has a single child, the content element, which wraps header, rows and footer.
  // `attach` observes the scroller's direct children, so growth in any of the three must go on
  // resizing this wrapper for the list to follow it.
  return (
    <div
      className={classNames(block, list.className)}
      style={list.style}
      data-message-list=""
      data-message-list-simple=""
    >
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: the role is "log" unless the caller names another */}
      <div
        ref={scroller.attach as Ref<HTMLDivElement>}
        role={list.role ?? 'log'}
        aria-live={list.ariaLive ?? 'polite'}
        aria-label={list.ariaLabel}
        aria-busy={list.ariaBusy}
        className={classNames(`${block}-scroller`, list.scrollerClassName)}
        style={list.scrollerStyle}
        data-message-list-scroller=""
      >
        <div
          className={`${block}-content`}
          style={{ justifyContent: shortContentAlign === 'end' ? 'flex-end' : 'flex-start' }}
          data-message-list-shell=""
        >
          {slots.header && <div data-message-list-header="">{slots.header}</div>}
          <div className={`${block}-rows`} data-message-list-container="">
            {keys.map((key, index) => (
              <ListRow
                key={listKeyIdentity(key)}
                itemKey={key}
                {...rowPlace(items, index)}
                className={`${block}-item`}
                itemClassName={list.itemClassName}
                renderItem={list.renderItem}
                register={register}
              />
            ))}
            {!items.length && list.emptyState}
          </div>
          {slots.footer && <div data-message-list-footer="">{slots.footer}</div>}
        </div>
      </div>
    </div>
  );
}
