/*
 * Shows a web search as a disclosure with the query on top and one button per result. A click
 * hands the result to the host's callback, if there is one, and then emits an event. Nothing here
 * navigates, so showing the page is left to whoever receives the result.
 */
import { ExternalLinkIcon, GlobeIcon } from '../../chat-icons';
import { urlHostName } from '../activity-formats';
import type { WebSearchItem, WebSearchResult } from '../activity-item';
import { TextWithInlineCode } from '../activity-parts';
import type { ActivityViewProps } from '../activity-renderer';
import { useActivityLook } from '../use-activity-look';
import { ItemDisclosure } from './item-disclosure';

export function WebSearchActivity({ item, context }: ActivityViewProps<WebSearchItem>) {
  const { t, classes } = useActivityLook();
  // An item without results yet shows its query alone, as the list is skipped at length 0.
  const { results = [] } = item;
  // The callback gets the item id as a second argument, while the event carries the result alone,
  // wrapped in an object.
  const open = (result: WebSearchResult) => {
    context.callbacks.onOpenSearchResult?.(result, item.id);
    context.emit('webSearch.result.open', { result });
  };
  return (
    <ItemDisclosure context={context} icon={<GlobeIcon />} title={t('webSearch.title')}>
      <p className={classes('mutedLine')}>
        <TextWithInlineCode text={item.query} />
      </p>
      {results.length > 0 && (
        <div className={classes('searchResults')}>
          {results.map((result, index) => (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: two results can have the same address
              key={index}
              type="button"
              className={classes('searchResult')}
              onClick={() => open(result)}
            >
              <span className={classes('searchResult__title')}>
                {result.title}
                <ExternalLinkIcon width={13} height={13} />
              </span>
              <span className={classes('searchResult__url')}>{urlHostName(result.url)}</span>
              {result.snippet && <span className={classes('searchResult__snippet')}>{result.snippet}</span>}
            </button>
          ))}
        </div>
      )}
    </ItemDisclosure>
  );
}
