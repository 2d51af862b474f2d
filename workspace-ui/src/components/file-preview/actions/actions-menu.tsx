/*
 * Puts the action groups in a dropdown, with a separator between neighbouring groups. The trigger
 * reads the pending state of the shared action scope, while each item runs its action through
 * `useActionControl`, which uses the same scope. One running action therefore shows on the trigger
 * and holds back all the items.
 */
import '@ui-base/theme/visually-hidden.css';
import { Dropdown } from '@ui-base/controls/dropdown/dropdown';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { Button } from '@ui-base/controls/primitives/button';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { classNames } from '@ui-base/text/class-names';
import { CheckIcon, MoreIcon } from '@workspace-ui/icons/interface-icons';
import { Fragment } from 'react';
import type { PreviewActionItem } from '../model/preview-action';
import { usePreviewTexts } from '../model/preview-texts';
import type { ActionGroups } from './group-actions';
import { useActionScope } from './preview-action-scope';
import { useActionControl } from './use-action-control';

/**
 * A group is keyed by its first item, so groups must not be empty and their first keys must
 * differ; `groupActions` drops the empty ones.
 */
export function ActionsMenu({ groups, disabled }: { groups: ActionGroups; disabled: boolean }) {
  const text = usePreviewTexts();
  const { pending } = useActionScope();
  return (
    <Dropdown
      disabled={disabled}
      className="kx-file-preview__menu-surface"
      menuClassName="kx-file-preview__menu"
      trigger={
        <Button
          size="small"
          variant="text"
          className="kx-file-preview__toolbar-button"
          aria-label={text.moreActions}
          title={text.moreActions}
          aria-busy={pending || undefined}
          disabled={disabled}
        >
          {pending ? <LoadingIcon /> : <MoreIcon width={16} height={16} />}
        </Button>
      }
    >
      {groups.map((group, index) => (
        <Fragment key={group[0]?.key}>
          {index > 0 && <hr className="kx-dropdown__separator" />}
          {group.map((item) => (
            <ActionMenuItem key={item.key} item={item} />
          ))}
        </Fragment>
      ))}
    </Dropdown>
  );
}

/** An item that copies keeps the menu open, and the focus, to show its outcome. */
function ActionMenuItem({ item }: { item: PreviewActionItem }) {
  // `feedback` is undefined while idle, so the visible label falls back to the item's own. After a
  // copy it replaces the label until the status returns to idle.
  const { pending, copied, feedback, exposureRef, run } = useActionControl(item);
  // The presence of `copyFeedback` marks an item that copies, whatever its `kind`.
  const copies = item.copyFeedback !== undefined;
  // A pending item that copies is marked `aria-disabled` instead of being disabled, as a disabled
  // element could lose the focus. Its hidden status element is there before any feedback arrives,
  // because screen readers announce changes to a live region more reliably than a region that
  // appears with its text.
  return (
    <DropdownItem
      ref={exposureRef}
      className={classNames('kx-file-preview__menu-item', item.className)}
      closeOnClick={!copies}
      disabled={item.disabled || (pending && !copies)}
      aria-disabled={(pending && copies) || undefined}
      aria-busy={(pending && copies) || undefined}
      onClick={run}
    >
      <span className="kx-file-preview__action-icon">{copied ? <CheckIcon /> : item.icon}</span>
      <span className="kx-file-preview__menu-label">{feedback ?? item.label}</span>
      {copies && (
        <span className="kx-path-copy-status kx-visually-hidden" role="status">
          {feedback}
        </span>
      )}
    </DropdownItem>
  );
}
