/*
 * Chooses how the grouped actions appear in the toolbar: nothing for none, a button for one, a
 * menu for more. The single button takes its state and its click handler from `useActionControl`,
 * as the items of the menu do.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import { PathCopyPopover } from '@workspace-ui/components/path-copy/path-copy-popover';
import { CheckIcon } from '@workspace-ui/icons/interface-icons';
import type { PreviewActionItem } from '../model/preview-action';
import { ActionsMenu } from './actions-menu';
import type { ActionGroups } from './group-actions';
import { useActionControl } from './use-action-control';

/** A single action is a button of its own; several share a menu. */
export function ActionGroupButton({ groups, disabled }: { groups: ActionGroups; disabled: boolean }) {
  // Two items are enough to decide, whichever groups they come from: `[[a], [b]]` gives a menu,
  // `[[a]]` a button.
  const [first, second] = groups.flat();
  if (!first) return null;
  if (second) return <ActionsMenu groups={groups} disabled={disabled} />;
  return <ActionButton item={first} disabled={disabled || Boolean(first.disabled)} />;
}

function ActionButton({ item, disabled }: { item: PreviewActionItem; disabled: boolean }) {
  const { pending, copied, feedback, exposureRef, run } = useActionControl(item);
  // A pending button is marked `aria-disabled` while `disabled` keeps its own value, because `run`
  // already ignores clicks in that state. An action that copies gets no loading look, since its
  // outcome is shown by the check mark and the popover.
  const button = (
    <Button
      ref={exposureRef}
      size="small"
      variant="text"
      className={classNames('kx-file-preview__toolbar-button', item.className)}
      aria-label={item.label}
      aria-busy={pending || undefined}
      aria-disabled={pending || undefined}
      loading={pending && !item.copyFeedback}
      disabled={disabled}
      onClick={run}
    >
      <span className="kx-file-preview__action-icon">{copied ? <CheckIcon /> : item.icon}</span>
    </Button>
  );
  if (!item.copyFeedback) return <Tooltip content={item.label}>{button}</Tooltip>;
  return (
    <PathCopyPopover label={item.label} feedback={feedback} disabled={disabled}>
      {button}
    </PathCopyPopover>
  );
}
