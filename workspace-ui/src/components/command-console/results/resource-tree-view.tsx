/*
 * Shows a list of resources page by page, as a table when at least one item has detail rows and as
 * a plain list otherwise. The number of items shown is the only state, and each click on the
 * button raises it by a page. Both forms render TreeItemTitle, whose title element showMore looks
 * up by class name to move the focus, so the class has to stay the same in both places.
 */
import './resource-tree-view.css';
import { Button } from '@ui-base/controls/primitives/button';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ResourceTreeContent, TreeItem } from '../command-record';
import { useCommandLabels } from '../command-view-context';
import { ConsoleUriLink } from '../links/console-uri-link';
import { isUriField } from '../links/find-links';
import { LinkedText } from '../links/linked-text';
import { CardTitle } from './detail-views';

const TREE_PAGE_SIZE = 20;

export function ResourceTreeView({ items, title }: Pick<ResourceTreeContent, 'items' | 'title'>) {
  const labels = useCommandLabels();
  const [count, setCount] = useState(TREE_PAGE_SIZE);
  const shown = items.slice(0, count);
  // Columns come from all items, not just those shown, so loading more never adds one. A Set keeps
  // the order of first appearance: labels [Size, Type] and then [Type, Owner] give Size, Type,
  // Owner.
  const columns = [...new Set(items.flatMap(({ detailRows = [] }) => detailRows.map(({ label }) => label)))];
  const ref = useRef<HTMLDivElement>(null);

  const showMore = () => {
    const next = count + TREE_PAGE_SIZE;
    // The new entries must be in the DOM before the query below, and a plain state update would be
    // committed only later.
    flushSync(() => setCount(next));
    // While items remain, the button stays in place and keeps the focus.
    if (next < items.length) return;
    // The button is gone now, so the first new entry takes its focus.
    const titles = ref.current?.querySelectorAll('.kx-command-console__tree-title');
    // `count` is still the value from before the click, which is the index of the first new title.
    // With 45 items, the second click goes from 40 to 60 and focuses the link in titles[40], the
    // 41st. A title without a link leaves the focus alone.
    titles?.[count]?.querySelector('a')?.focus({ preventScroll: true });
  };

  return (
    <div ref={ref} className="kx-command-console__tree">
      <CardTitle title={title} mode="literal" />
      {items.length === 0 && <div className="kx-command-console__no-result">{labels.noResult}</div>}
      {columns.length > 0 ? (
        <DetailTable items={shown} columns={columns} />
      ) : (
        <div className="kx-command-console__tree-items">
          {shown.map((item) => (
            <div key={item.id} className="kx-command-console__tree-item">
              <TreeItemTitle item={item} />
            </div>
          ))}
        </div>
      )}
      {items.length > count && (
        <Button size="small" className="kx-command-console__load-more" onClick={showMore}>
          {`${labels.loadMore} (${items.length - count})`}
        </Button>
      )}
    </div>
  );
}

function DetailTable({ items, columns }: { items: readonly TreeItem[]; columns: readonly string[] }) {
  const labels = useCommandLabels();
  // An item that lacks the column gets an empty cell. If an item repeats a label, its first value
  // is shown.
  const valueIn = ({ detailRows }: TreeItem, column: string) =>
    detailRows?.find(({ label }) => label === column)?.value ?? '';
  return (
    <div className="kx-command-console__table-frame">
      <table className="kx-command-console__table">
        <thead>
          <tr>
            <th>{labels.resource}</th>
            {columns.map((column) => (
              <th key={column}>{column}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {items.map((item) => (
            <tr key={item.id}>
              <td>
                <TreeItemTitle item={item} />
              </td>
              {columns.map((column) => (
                <td key={column}>
                  <LinkedText text={valueIn(item, column)} mode="literal" wholeUri={isUriField(column)} />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

/**
 * Without a `uri` the title itself may be an address, so it is offered to LinkedText as one whole
 * URI.
 */
function TreeItemTitle({ item: { title, uri, metaLabel } }: { item: TreeItem }) {
  return (
    <>
      <div className="kx-command-console__tree-title">
        {uri ? (
          <ConsoleUriLink uri={uri} title={uri}>
            {title}
          </ConsoleUriLink>
        ) : (
          <LinkedText text={title} mode="literal" wholeUri />
        )}
      </div>
      {metaLabel && (
        <div className="kx-command-console__tree-meta" title={metaLabel}>
          <LinkedText text={metaLabel} mode="prose" />
        </div>
      )}
    </>
  );
}
