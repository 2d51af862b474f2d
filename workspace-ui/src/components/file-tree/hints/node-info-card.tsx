/*
 * Draws the content of the hover card for a row: its name and URI, and the texts for its kind of
 * node. Those texts come in as a prop, while the field names are read from the row settings, so
 * the card has to be rendered inside the tree's RowContext. The placing and the closing of the
 * card are left to the component that renders it.
 */
import { useArrowTracking } from '@ui-base/controls/floating/use-arrow-tracking';
import type { EntryRow } from '@workspace-ui/components/directory-tree/tree-row';
import { LinkIcon, MousePointerIcon } from '@workspace-ui/icons/interface-icons';
import type { RefObject } from 'react';
import type { NodeInfo } from '../node-info-texts';
import { useRowSettings } from '../rows/row-context';

interface NodeInfoCardProps {
  row: EntryRow;
  /**
   * Without a trigger behaviour the card leaves out that label, too.
   */
  info: NodeInfo;
  /** The element that the card's arrow points at. */
  anchor: RefObject<HTMLElement | null>;
}

/** Explains what a well-known node is for. */
export function NodeInfoCard({ row, info, anchor }: NodeInfoCardProps) {
  const { infoFields } = useRowSettings().labels;
  // The returned ref must sit on the card's outer element.
  const cardRef = useArrowTracking(anchor, 'y', '--kx-ui-file-tree-arrow-y');
  return (
    <div ref={cardRef} className="kx-file-tree__info">
      <div className="kx-file-tree__info-heading">
        <div className="kx-file-tree__info-title">{row.name}</div>
        <div className="kx-file-tree__info-description">
          {infoFields.description && <strong>{infoFields.description} </strong>}
          {info.description}
        </div>
      </div>
      <dl className="kx-file-tree__info-details">
        {info.triggerBehavior && (
          <>
            <dt className="kx-file-tree__info-label">
              <MousePointerIcon width={14} height={14} />
              {infoFields.triggerBehavior}
            </dt>
            <dd className="kx-file-tree__info-value">{info.triggerBehavior}</dd>
          </>
        )}
        <dt className="kx-file-tree__info-label">
          <LinkIcon width={14} height={14} />
          {infoFields.path}
        </dt>
        <dd className="kx-file-tree__info-value kx-file-tree__info-path">{row.uri}</dd>
      </dl>
    </div>
  );
}
