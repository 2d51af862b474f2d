import { classNames } from '@ui-base/text/class-names';
import { memo, useCallback } from 'react';
import type { BaseListProps } from './message-list-props';
import type { ListKey } from './scroll-types';

interface ListRowProps<Item> extends Pick<BaseListProps<Item>, 'renderItem' | 'itemClassName'> {
  itemKey: ListKey;
  index: number;
  item: Item;
  previousItem: Item | null;
  nextItem: Item | null;
  isLastItem: boolean;
  className: string;
  /** Returns a function that unregisters the row. */
  register(key: ListKey, element: HTMLElement): () => void;
}

function Row<Item>({
  itemKey,
  index,
  item,
  previousItem,
  nextItem,
  isLastItem,
  className,
  itemClassName,
  renderItem,
  register,
}: ListRowProps<Item>) {
  const ref = useCallback((element: HTMLDivElement) => register(itemKey, element), [register, itemKey]);
  const context = { item, index, previousItem, nextItem, isFirstItem: index === 0, isLastItem };
  return (
    <div
      ref={ref}
      className={classNames(
        typeof itemClassName === 'function' ? itemClassName(context) : itemClassName,
        className,
      )}
      data-index={index}
      data-message-list-item=""
      data-message-list-key={String(itemKey)}
    >
      {renderItem(context)}
    </div>
  );
}

export const ListRow = memo(Row) as typeof Row;

/** Returns the props of `ListRow` that follow from the item's place in the list. */
export function rowPlace<Item>(items: readonly Item[], index: number) {
  return {
    index,
    item: items[index] as Item,
    previousItem: items[index - 1] ?? null,
    nextItem: items[index + 1] ?? null,
    isLastItem: index === items.length - 1,
  };
}
