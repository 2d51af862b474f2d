/*
 * Lays out what a level shows when open, from the title and the search box down to the manage
 * button. It holds no state: typed text goes to the host and returns as the new keyword, and the
 * whole level is passed on to the list and the error.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { SearchIcon, SettingsIcon } from '@workspace-ui/icons/interface-icons';
import { Input } from 'antd';
import type { ScopeLevelConfig } from './scope-level';
import { ScopeLevelError } from './scope-level-error';
import { ScopeLevelList } from './scope-level-list';

// Lists up to this length have no search box.
const MAX_OPTIONS_WITHOUT_SEARCH = 10;

export function ScopeLevelPanel(level: ScopeLevelConfig) {
  const { title, options, total = options.length, keyword, searchPlaceholder, manageLabel } = level;
  // Without a total, the loaded options count: ten have no search box, eleven do. A search text
  // keeps the box, because a search that leaves two options would otherwise remove the field it
  // was typed in.
  const hasSearch = total > MAX_OPTIONS_WITHOUT_SEARCH || keyword.trim() !== '';
  return (
    <div className="kx-scope-level__panel">
      <div className="kx-scope-level__title">{title}</div>
      {hasSearch && (
        <Input
          allowClear
          size="small"
          prefix={<SearchIcon width={14} height={14} />}
          placeholder={searchPlaceholder}
          aria-label={searchPlaceholder ?? title}
          value={keyword}
          onChange={(event) => level.onKeywordChange(event.target.value)}
        />
      )}
      {/* The key resets the scroll position for each search. */}
      {(options.length > 0 || !level.isError) && <ScopeLevelList key={keyword} {...level} />}
      {level.isError && <ScopeLevelError {...level} />}
      {level.details}
      {level.onManage && manageLabel && (
        <div className="kx-scope-level__foot">
          <Button size="small" variant="text" onClick={level.onManage}>
            <SettingsIcon />
            {manageLabel}
          </Button>
        </div>
      )}
    </div>
  );
}
