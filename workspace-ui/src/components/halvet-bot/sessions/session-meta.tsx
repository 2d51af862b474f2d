/*
 * Shows the id of the current session, shortened if it is long, with a button to copy it and a
 * link to its location.
 */
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { FileLinkIcon } from '@workspace-ui/icons/interface-icons';
import { CopyButton } from '../copying/copy-button';
import type { CopyHandler } from '../copying/copy-to-clipboard';
import type { BotTexts } from '../texts/halvet-bot-texts';

interface SessionMetaProps {
  id: string;
  uri?: string;
  texts: BotTexts;
  onCopy?: CopyHandler;
  onOpenUri?(uri: string): void;
}

/**
 * An id of 22 characters is shown whole. One of 23 becomes its first 10, three dots and its last
 * 6, so 19 in all.
 */
const MAX_WHOLE_ID_LENGTH = 22;

export function SessionMeta({ id, uri, texts, onCopy, onOpenUri }: SessionMetaProps) {
  // Shortening affects the visible text alone: the title and the copy button get the full id. The
  // link needs both a `uri` and a handler to open it, and is left out if either is missing.
  return (
    <div className="kx-halvet-bot__session-meta">
      <span className="kx-halvet-bot__session-name">
        <span className="kx-halvet-bot__session-label">{texts.session}</span>
        <code title={id}>
          {id.length > MAX_WHOLE_ID_LENGTH ? `${id.slice(0, 10)}...${id.slice(-6)}` : id}
        </code>
      </span>
      <span className="kx-halvet-bot__session-meta-actions">
        <CopyButton
          className="kx-halvet-bot__session-meta-action"
          text={id}
          labels={{ copy: texts.copySessionId, copied: texts.sessionIdCopied }}
          onCopy={onCopy}
        />
        {uri && onOpenUri && (
          <Tooltip content={texts.locateSession}>
            <ResourceLink
              className="kx-halvet-bot__session-meta-action"
              uri={uri}
              aria-label={texts.locateSession}
              onOpenUri={onOpenUri}
            >
              <FileLinkIcon width={14} height={14} />
            </ResourceLink>
          </Tooltip>
        )}
      </span>
    </div>
  );
}
