/*
 * Lists search hits below an optional summary, or a text that says there are none. Each hit is
 * laid out in one of two densities: the compact one moves the type beside the title and the meta
 * line above the text, and leaves out the score. Long addresses are split so that their last
 * segment can be styled apart from the directory. The only state is whether a score's details are
 * open, and each score keeps its own.
 */
import './search-list-view.css';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { useId, useState } from 'react';
import type { SearchItem, SearchListContent } from '../command-record';
import { useCommandLabels } from '../command-view-context';
import { ConsoleUriLink } from '../links/console-uri-link';
import { LinkedText } from '../links/linked-text';

/**
 * The summary shows even when there are no hits. React omits an attribute whose value is
 * undefined, so `data-compact` is present only in compact mode and a stylesheet can match on its
 * presence.
 */
export function SearchListView({
  content: { summary, items },
  compact,
}: {
  content: SearchListContent;
  compact: boolean;
}) {
  const labels = useCommandLabels();
  return (
    <div className="kx-command-console__search">
      {summary && (
        <div className="kx-command-console__search-summary">
          {typeof summary === 'string' ? <LinkedText text={summary} mode="prose" /> : summary}
        </div>
      )}
      {items.length > 0 ? (
        <div className="kx-command-console__search-items" data-compact={compact ? '' : undefined}>
          {items.map((item) => (
            <SearchItemView key={item.id} item={item} compact={compact} />
          ))}
        </div>
      ) : (
        <div className="kx-command-console__no-result">{labels.noResult}</div>
      )}
    </div>
  );
}

/**
 * The type and meta elements are built up front because their place depends on `compact`. A hit
 * with a URI shows that address instead of its title, which appears only for hits without one.
 */
function SearchItemView({ item, compact }: { item: SearchItem; compact: boolean }) {
  const { title, uri, metaLabel, typeLabel, levelLabel, scoreLabel, scoreDetails, tags = [] } = item;
  const type = typeLabel && (
    <span className="kx-command-console__search-type" title={typeLabel}>
      {typeLabel}
    </span>
  );
  // The title already shows the URI.
  const meta = metaLabel && metaLabel !== uri && (
    <div className="kx-command-console__search-meta" title={compact ? metaLabel : undefined}>
      <LinkedText text={metaLabel} mode="prose" />
    </div>
  );
  return (
    <article className="kx-command-console__search-item">
      {!compact && (scoreLabel || type) && (
        <div className="kx-command-console__search-metrics">
          {scoreLabel && <SearchScore scoreLabel={scoreLabel} scoreDetails={scoreDetails} />}
          {type}
        </div>
      )}
      <div className="kx-command-console__search-body">
        <div className="kx-command-console__search-main">
          <span className="kx-command-console__search-title" title={uri ?? title}>
            {uri ? (
              <ConsoleUriLink uri={uri} className="kx-command-console__search-open">
                <SearchUri uri={uri} />
              </ConsoleUriLink>
            ) : (
              <LinkedText text={title} mode="literal" />
            )}
          </span>
          {levelLabel && <span className="kx-command-console__search-level">{levelLabel}</span>}
          {compact && type}
        </div>
        {compact && meta}
        <SearchText content={item.content} preview={item.preview} />
        {tags.length > 0 && <div className="kx-command-console__search-tags">{tags.join(', ')}</div>}
        {!compact && meta}
      </div>
    </article>
  );
}

/**
 * Content takes precedence over the preview and is shown as plain text, while the preview is
 * searched for links.
 */
function SearchText({ content, preview }: Pick<SearchItem, 'content' | 'preview'>) {
  // Blank content counts as none. The trim serves only this test, so the indentation of the
  // content itself is kept.
  if (content?.trim()) return <pre className="kx-command-console__search-content">{content}</pre>;
  return (
    preview && (
      <div className="kx-command-console__search-preview">
        <LinkedText text={preview} mode="prose" />
      </div>
    )
  );
}

/** Splits off the last segment, so that the directory is what gets cut when room runs out. */
function SearchUri({ uri }: { uri: string }) {
  const lastSlash = uri.lastIndexOf('/');
  // Covers an address without a slash, where the index is -1, and one whose last slash lies within
  // or directly after the root, where there is no directory to split off.
  if (lastSlash <= ROOT_URI.length) return <span className="kx-command-console__search-uri-full">{uri}</span>;
  // The prefix keeps its slash, so an address ending in `guide/a.md` is split into a part up to
  // `guide/` and the suffix `a.md`. The `bdi` keeps the prefix reading left to right, whatever
  // direction the element around it is given.
  return (
    <span className="kx-command-console__search-uri">
      <span className="kx-command-console__search-uri-prefix">
        <bdi dir="ltr">{uri.slice(0, lastSlash + 1)}</bdi>
      </span>
      <span className="kx-command-console__search-uri-suffix">{uri.slice(lastSlash + 1)}</span>
    </span>
  );
}

/** The details show on hover and focus, and a click pins them. */
function SearchScore({ scoreLabel, scoreDetails }: Pick<SearchItem, 'scoreLabel' | 'scoreDetails'>) {
  const id = useId();
  const [isHovered, setHovered] = useState(false);
  const [isPinned, setPinned] = useState(false);
  // This return has to follow the hooks, since React needs the same hooks in each render even if
  // the details come or go.
  if (!scoreDetails) return <span className="kx-command-console__search-score">{scoreLabel}</span>;
  // Leaving with the pointer clears only the hover flag, so pinned details stay. Likewise, a click
  // that unpins them leaves them open until the pointer leaves or the focus moves on.
  const isOpen = isHovered || isPinned;
  // Losing focus clears both flags, so a pin lasts no longer than the focus on its button.
  const close = () => {
    setHovered(false);
    setPinned(false);
  };
  return (
    <span className="kx-command-console__search-score-wrap">
      <button
        type="button"
        className="kx-command-console__row-button kx-command-console__search-score"
        aria-expanded={isOpen}
        aria-describedby={isOpen ? id : undefined}
        onMouseEnter={() => setHovered(true)}
        onMouseLeave={() => setHovered(false)}
        onFocus={() => setHovered(true)}
        onBlur={close}
        onClick={() => setPinned(!isPinned)}
      >
        {scoreLabel}
      </button>
      {isOpen && (
        <span id={id} role="tooltip" className="kx-command-console__score-details">
          {scoreDetails}
        </span>
      )}
    </span>
  );
}
