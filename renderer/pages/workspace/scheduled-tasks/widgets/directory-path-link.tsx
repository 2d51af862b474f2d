/*
 * Shows a folder icon with a shortened path that opens the directory. A host address gives a link
 * in a new tab, whose click doesn't bubble to the surrounding elements; otherwise UriLink handles
 * the opening through onOpenDirectory.
 */
import './cells.css';
import { FolderIcon } from '@renderer/components/icons/line-icons';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { UriLink } from './uri-link';

interface DirectoryPathLinkProps {
  uri: string;
  displayUri?: string;
  onOpenDirectory?(uri: string): void;
  getDirectoryHref?(uri: string): string | undefined;
}

/** A path shortened to its last segment. A link if the host has an address for it, and otherwise a button. */
export function DirectoryPathLink({
  uri,
  displayUri = uri,
  onOpenDirectory,
  getDirectoryHref,
}: DirectoryPathLinkProps) {
  const label = displayUri.replace(/^halvet:\/\/.+\/([^/]+)$/, 'halvet://.../$1');
  // Undefined both when the host passes no function and when it has no address for this path;
  // either way the button is used.
  const href = getDirectoryHref?.(displayUri);
  return (
    <span className="kx-compile-cell">
      <FolderIcon size={14} />
      {href ? (
        <Tooltip content={displayUri}>
          <a
            className="kx-compile-link kx-compile-uri"
            href={href}
            target="_blank"
            rel="noopener noreferrer"
            onClick={(event) => event.stopPropagation()}
          >
            {label}
          </a>
        </Tooltip>
      ) : (
        <UriLink uri={uri} label={label} onOpen={onOpenDirectory} />
      )}
    </span>
  );
}
