/*
 * Draws the import tab's search field and, if there is at least one source, the menu button that
 * adds one. It keeps no state: the keyword comes in as a prop and edits go out through
 * `onKeywordChange`.
 */
import { SearchIcon } from '@renderer/components/icons/line-icons';
import { Dropdown } from '@ui-base/controls/dropdown/dropdown';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { ChevronDownIcon } from '@workspace-ui/icons/interface-icons';
import { Button, Input } from 'antd';
import type { ReactElement } from 'react';
import { useTranslate } from '../frame/text-contexts';

/** An entry of the menu that adds a data source. */
export interface ImportSource {
  /**
   * Must be unique within the menu, as it serves as the React key. It is also written to
   * `data-import-item`.
   */
  key: string;
  /**
   * Stands next to the icon, so an image icon gets an empty `alt`.
   */
  label: string;
  /** An image's address, or an element. */
  icon: string | ReactElement;
  disabled?: boolean;
  /**
   * Called without the click event.
   */
  onSelect(): void;
}

interface ImportToolbarProps {
  keyword: string;
  sources: readonly ImportSource[];
  /**
   * Also called with an empty string when the user clears the field.
   */
  onKeywordChange(keyword: string): void;
}

export function ImportToolbar({ keyword, sources, onKeywordChange }: ImportToolbarProps) {
  const { t } = useTranslate();
  // Used twice because a placeholder vanishes once text is typed, while the `aria-label` still
  // names the field.
  const searchLabel = t('search_import_tasks', {}, '搜索导入任务');
  const addButton = (
    <Button size="small" type="primary" icon={<ChevronDownIcon />} iconPlacement="end">
      {t('add_data_source', {}, '新增数据源')}
    </Button>
  );
  return (
    <>
      <Input
        size="small"
        allowClear
        prefix={<SearchIcon size={14} />}
        aria-label={searchLabel}
        placeholder={searchLabel}
        value={keyword}
        onChange={(event) => onKeywordChange(event.target.value)}
      />
      {sources.length > 0 && (
        <Dropdown trigger={addButton} alignment="start">
          {sources.map(({ key, label, icon, disabled, onSelect }) => (
            <DropdownItem key={key} data-import-item={key} disabled={disabled} onClick={() => onSelect()}>
              {typeof icon === 'string' ? <img src={icon} alt="" width={14} height={14} /> : icon}
              {label}
            </DropdownItem>
          ))}
        </Dropdown>
      )}
    </>
  );
}
