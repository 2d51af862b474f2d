/*
 * Renders one list item for a file with conflicts: a status, the file's name and its shortened
 * URI, with an optional repair action at the end. The main part opens the file, as a link when the
 * URI is valid and as a plain button otherwise. Both callbacks receive the URI exactly as it was
 * passed in.
 */
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { validResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { fillPlaceholders } from '@workspace-ui/i18n/translate';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { WikiEditIcon, WikiWarningIcon } from '@workspace-ui/icons/interface-icons';
import { RowAction } from './row-action';
import { wikiDashboardLabels } from './wiki-dashboard-labels';

interface ConflictFileRowProps {
  uri: string;
  onOpen?(uri: string): void;
  /**
   * Without this handler the repair action isn't rendered at all.
   */
  onRepair?(uri: string): void;
}

export function ConflictFileRow({ uri, onOpen, onRepair }: ConflictFileRowProps) {
  const text = wikiDashboardLabels();
  // Falls back to the whole URI when no display name can be derived, so the row and the repair
  // label always use the same name.
  const name = uriDisplayName(uri) || uri;
  // Built once because the link and the button below show the same content.
  const content = (
    <>
      <span className="kx-wiki-dashboard__file-status kx-wiki-dashboard__status kx-wiki-dashboard__status--unfixed">
        <WikiWarningIcon width={14} height={14} />
        {text.hasConflict}
      </span>
      <span className="kx-wiki-dashboard__file-name" title={name}>
        {FileTypeIcon(name, { className: 'kx-wiki-dashboard__file-icon' })}
        <span>{name}</span>
      </span>
      <MiddleEllipsisPath
        className="kx-wiki-dashboard__file-uri"
        value={uri}
        collapseFromEnd
        focusable={false}
      />
    </>
  );
  // The button has no address to follow, so it is disabled without `onOpen`. The repair action
  // sits beside the link or button, not inside it, because interactive elements must not be
  // nested.
  return (
    <li>
      {validResourceUri(uri) ? (
        <ResourceLink className="kx-wiki-dashboard__file-link" uri={uri} onOpenUri={onOpen}>
          {content}
        </ResourceLink>
      ) : (
        <button
          type="button"
          className="kx-wiki-dashboard__file-link"
          disabled={!onOpen}
          onClick={() => onOpen?.(uri)}
        >
          {content}
        </button>
      )}
      {onRepair && (
        <RowAction label={fillPlaceholders(text.repairFile, { name })} onClick={() => onRepair(uri)}>
          <WikiEditIcon width={14} height={14} />
        </RowAction>
      )}
    </li>
  );
}
