/*
 * Lists the results of a tool call as resource links, in the order given, each with a name and its
 * full URI. A click is passed to the onOpenUri callback of the message environment, which may be
 * undefined.
 */
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { DocumentIcon } from '@workspace-ui/icons/interface-icons';
import type { ToolResultEntry } from '../model/bot-message';
import { useMessageEnvironment } from './message-context';

export function ToolResultList({ results }: { results: readonly ToolResultEntry[] }) {
  const { texts, onOpenUri } = useMessageEnvironment();
  return (
    <div className="kx-halvet-bot__tool-results">
      {results.map(({ uri, label, score }, index) => (
        <ResourceLink
          // biome-ignore lint/suspicious/noArrayIndexKey: a search may return one URI several times
          key={index}
          className="kx-halvet-bot__tool-result"
          uri={uri}
          title={uri}
          onOpenUri={onOpenUri}
        >
          {Number.isFinite(score) && (
            <span className="kx-halvet-bot__tool-result-score">
              {texts.similarity} <b>{score?.toFixed(2)}</b>
            </span>
          )}
          <DocumentIcon width={12} height={12} />
          <span className="kx-halvet-bot__tool-result-name">{label || uriDisplayName(uri)}</span>
          <span className="kx-halvet-bot__tool-result-uri">{uri}</span>
        </ResourceLink>
      ))}
    </div>
  );
}
