import './message-list.css';
import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import { classNames } from '@ui-base/text/class-names';
import { useCallback, useImperativeHandle, useRef } from 'react';
import { useListController } from './engine/use-list-controller';
import { listKeyIdentity } from './list-keys';
import { ListRow, rowPlace } from './list-row';
import type { MessageListProps } from './message-list-props';
import { SimpleMessageList } from './simple-message-list';
import { useMeasuredHeight } from './use-measured-height';

/** A virtual list of chat messages that follows new output and otherwise never moves what is being read. */
export function MessageList<Item>(props: MessageListProps<Item>) {
  const identity = listKeyIdentity(props.listKey);
  const currentIdentity = useRef(identity);
  currentIdentity.current = identity;
  const unmountReason = useCallback(
    () => (currentIdentity.current === identity ? 'unmount' : 'list-change'),
    [identity],
  );
  return <VirtualList key={identity} list={props} unmountReason={unmountReason} />;
}

MessageList.Simple = SimpleMessageList;

interface VirtualListProps<Item> {
  list: MessageListProps<Item>;
  unmountReason(): 'unmount' | 'list-change';
}

function VirtualList<Item>({ list, unmountReason }: VirtualListProps<Item>) {
  const {
    items,
    slots = {},
    viewportInsets,
    active = true,
    role = 'log',
    ariaLive = 'polite',
    shortContentAlign = 'end',
  } = list;
  const { getPrefixCls } = useViewerConfig();
  const surfaceClass = (part: number) =>
    getPrefixCls(`message-list-components-core-list-surface-appearance-${part}`);
  const rowsClass = (part: number) =>
    getPrefixCls(`message-list-components-core-virtual-rows-appearance-${part}`);

  const header = useSlot(slots.header);
  const footer = useSlot(slots.footer);
  const stickyHeader = useSlot(slots.stickyHeader);
  const stickyFooter = useSlot(slots.stickyFooter);
  const insets = {
    start: pixels(viewportInsets?.start) + stickyHeader.height,
    end: pixels(viewportInsets?.end) + stickyFooter.height,
  };
  const slotsMeasured = [header, footer, stickyHeader, stickyFooter].every((slot) => slot.isReady);
  const { scroller, virtualizer, controller } = useListController(
    list,
    { insets, headerHeight: header.height, footerHeight: footer.height, slotsMeasured },
    unmountReason,
  );
  useImperativeHandle(list.ref, () => controller.handle, [controller]);

  const footerElement = footer.isGiven && (
    <div ref={footer.ref} className={rowsClass(3)} style={{ bottom: insets.end }} data-message-list-footer="">
      {slots.footer}
    </div>
  );
  return (
    <div
      className={classNames(list.className, surfaceClass(1))}
      style={list.style}
      data-message-list=""
      data-message-list-active={active}
    >
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: the role is "log" unless the caller names another */}
      <div
        ref={scroller}
        role={role}
        aria-busy={list.ariaBusy}
        aria-live={active ? ariaLive : 'off'}
        aria-label={list.ariaLabel}
        // The engine hears of scroll keys only while the scroller has the focus.
        tabIndex={0}
        className={classNames(list.scrollerClassName, surfaceClass(2))}
        style={list.scrollerStyle}
        data-message-list-scroller=""
      >
        <div
          className={surfaceClass(3)}
          style={{ justifyContent: shortContentAlign === 'end' ? 'flex-end' : 'flex-start' }}
          data-message-list-shell=""
        >
          {header.isGiven && (
            <div ref={header.ref} data-message-list-header="">
              {slots.header}
            </div>
          )}
          {items.length ? (
            <div
              key="rows"
              ref={virtualizer.containerRef}
              className={rowsClass(1)}
              data-message-list-container=""
            >
              {virtualizer.getVirtualItems().map(({ key, index }) => (
                <ListRow
                  key={listKeyIdentity(key)}
                  itemKey={key}
                  {...rowPlace(items, index)}
                  className={rowsClass(2)}
                  itemClassName={list.itemClassName}
                  renderItem={list.renderItem}
                  register={controller.viewport.registerRow}
                />
              ))}
              {footerElement}
            </div>
          ) : (
            <>
              <div style={{ paddingTop: insets.start, paddingBottom: insets.end }} data-message-list-empty="">
                {list.emptyState}
              </div>
              {footerElement}
            </>
          )}
        </div>
      </div>
      {stickyHeader.isGiven && (
        <div ref={stickyHeader.ref} className={surfaceClass(4)} data-message-list-sticky-header="">
          {slots.stickyHeader}
        </div>
      )}
      {stickyFooter.isGiven && (
        <div ref={stickyFooter.ref} className={surfaceClass(5)} data-message-list-sticky-footer="">
          {slots.stickyFooter}
        </div>
      )}
    </div>
  );
}

function useSlot(content: unknown) {
  const [ref, height] = useMeasuredHeight();
  const isGiven = content !== undefined && content !== null;
  return { ref, isGiven, height: isGiven ? pixels(height) : 0, isReady: !isGiven || height !== undefined };
}

function pixels(length = 0): number {
  return Number.isFinite(length) ? Math.max(length, 0) : 0;
}
