/*
 * Renders the search entry, the button for advanced search and the refresh button above the tree.
 * It holds no state: the flags come in as props, and each click goes out through a callback. The
 * search entry only looks like a field. It is a button that calls onSearch, and the shortcut
 * printed in it is plain text, as no key is handled here.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { FilterIcon, RefreshIcon, SearchIcon } from '@workspace-ui/icons/interface-icons';
import type { BrowserTexts } from '../texts/browser-labels';

export interface FileBrowserToolbarProps {
  text: Pick<BrowserTexts, 'searchPlaceholder' | 'searchAdvancedLabel' | 'refresh'>;
  /**
   * Sets aria-expanded on the filter button and turns its tooltip off while the advanced search is
   * open.
   */
  advancedOpen: boolean;
  /**
   * False truly disables the refresh button, which also takes it out of the tab order. That
   * differs from refreshing, which leaves it focusable.
   */
  canRefresh: boolean;
  /**
   * While this is true the button is only marked as disabled and busy, so the browser still
   * delivers clicks. The click handler therefore tests the flag itself and doesn't call onRefresh
   * a second time.
   */
  refreshing: boolean;
  onSearch(): void;
  onAdvanced(): void;
  onRefresh(): void;
}

export function FileBrowserToolbar({
  text,
  advancedOpen,
  canRefresh,
  refreshing,
  onSearch,
  onAdvanced,
  onRefresh,
}: FileBrowserToolbarProps) {
  return (
    <div className="kx-file-browser__toolbar">
      <div className="kx-file-browser__search-entry">
        <button type="button" className="kx-file-browser__search-trigger" onClick={onSearch}>
          <SearchIcon width={14} height={14} />
          <span className="kx-file-browser__search-trigger-label">{text.searchPlaceholder}</span>
          <kbd className="kx-file-browser__search-kbd">⌘K</kbd>
        </button>
        <Tooltip
          content={text.searchAdvancedLabel}
          placement="bottom"
          focusVisibleOnly
          disabled={advancedOpen}
        >
          <Button
            variant="text"
            className="kx-file-browser__advanced-trigger"
            aria-label={text.searchAdvancedLabel}
            aria-expanded={advancedOpen}
            onClick={onAdvanced}
          >
            <FilterIcon width={14} height={14} />
          </Button>
        </Tooltip>
      </div>
      <Tooltip content={text.refresh} placement="bottom" focusVisibleOnly>
        <Button
          variant="text"
          className="kx-file-browser__refresh"
          aria-label={text.refresh}
          aria-busy={refreshing}
          // A disabled button would lose the keyboard focus.
          aria-disabled={refreshing}
          disabled={!canRefresh}
          onClick={() => refreshing || onRefresh()}
        >
          <RefreshIcon className="kx-file-browser__refresh-icon" width={14} height={14} />
        </Button>
      </Tooltip>
    </div>
  );
}
