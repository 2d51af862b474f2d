/*
 * Renders a menu, opened by hovering over a "more" button, that stands in for the folded
 * directories. Choosing an item hands its URI to the host's callback.
 */
import { Dropdown } from '@ui-base/controls/dropdown/dropdown';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { MoreIcon } from '@workspace-ui/icons/interface-icons';
import type { HiddenPathMenuProps } from '../model/preview-tab';

/** Lists the directories for which the breadcrumb has no room. */
export function BreadcrumbHiddenMenu({ label, items, disabled, onOpen }: HiddenPathMenuProps) {
  // Without a callback the items are disabled but still listed, so the folded part of the path
  // stays readable. The trigger has no disabled state of its own.
  return (
    <Dropdown
      triggerMode="hover"
      alignment="center"
      className="kx-file-preview__breadcrumb-menu-surface"
      menuClassName="kx-file-preview__breadcrumb-menu"
      trigger={
        <button type="button" className="kx-file-preview__breadcrumb-more" aria-label={label}>
          <MoreIcon width={14} height={14} />
        </button>
      }
    >
      {items.map((item) => (
        <DropdownItem
          key={item.uri}
          title={item.label}
          disabled={disabled || !onOpen}
          onClick={() => onOpen?.(item.uri)}
        >
          <span className="kx-file-preview__menu-label">{item.label}/</span>
        </DropdownItem>
      ))}
    </Dropdown>
  );
}
