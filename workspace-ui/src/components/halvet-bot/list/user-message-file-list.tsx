import { classNames } from '@ui-base/text/class-names';
import { Fragment, type ReactNode } from 'react';
import { ResourceCard, type ResourceCardProps } from './resource-card';

interface FileListItem extends ResourceCardProps {
  id?: string;
}

interface UserMessageFileListProps<Item> {
  items: readonly Item[];
  className?: string;
  /** With a prefix, items are keyed by their position. */
  keyPrefix?: string;
  /** Replaces the card. */
  renderItem?(item: Item): ReactNode;
}

export function UserMessageFileList<Item extends FileListItem>({
  items,
  className,
  keyPrefix,
  renderItem = renderCard,
}: UserMessageFileListProps<Item>) {
  const keyOf = ({ id, url }: Item, position: number) =>
    keyPrefix ? `${keyPrefix}resource-card-${position}` : (id ?? url ?? position);
  return (
    <div className={classNames('kx-resource-list', className)}>
      {items.map((item, position) => (
        <Fragment key={keyOf(item, position)}>{renderItem(item)}</Fragment>
      ))}
    </div>
  );
}

const renderCard = (item: FileListItem) => (
  <ResourceCard {...item} previewEnabled={item.previewEnabled ?? true} />
);
