/*
 * Renders the search and refresh buttons of a file tree. The search and refresh options decide
 * which buttons appear, while the actions come from the handlers in the row context, so an option
 * without a handler gives a disabled button.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { RefreshIcon, SearchIcon } from '@workspace-ui/icons/interface-icons';
import type { FileTreeProps } from './file-tree-props';
import { useRowSettings } from './rows/row-context';

export interface TreeControlsProps extends Required<Pick<FileTreeProps, 'search' | 'refresh'>> {
  refreshing: boolean;
}

export function TreeControls({ search, refresh, refreshing }: TreeControlsProps) {
  // The hook comes before the early return, since React needs the same hooks on each render.
  const { labels, handlers } = useRowSettings();
  if (!search && !refresh) return null;
  // A plain true has no loading or disabled of its own, so it reads as an empty object.
  const refreshOptions = typeof refresh === 'object' ? refresh : {};
  // With refreshing false and refresh as { loading: true }, this is true, and the button is both
  // loading and disabled.
  const isBusy = refreshing || refreshOptions.loading === true;
  const cannotRefresh = isBusy || !handlers.refresh || refreshOptions.disabled;
  return (
    <div className="kx-file-tree__controls">
      {search && (
        <button
          type="button"
          className="kx-file-tree__search kx-inline-button"
          title={labels.search}
          disabled={!handlers.search || (typeof search === 'object' && search.disabled)}
          onClick={handlers.search}
        >
          <SearchIcon />
          <span className="kx-file-tree__search-label">{labels.search}</span>
        </button>
      )}
      {refresh && (
        <Tooltip content={labels.refresh} disabled={cannotRefresh}>
          <Button
            variant="text"
            className="kx-file-tree__refresh"
            aria-label={labels.refresh}
            loading={isBusy}
            disabled={cannotRefresh}
            onClick={handlers.refresh}
          >
            <RefreshIcon />
          </Button>
        </Tooltip>
      )}
    </div>
  );
}
