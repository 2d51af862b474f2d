/*
 * Builds the menu of one row in the history: copy the id, rename, delete. Copying is handled here,
 * with its result shown next to the item, while renaming and deleting just hand the session to the
 * parent, which opens the dialog.
 */
import { Dropdown } from '@ui-base/controls/dropdown/dropdown';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { useUiLocale } from '@ui-base/language/locale-context';
import { PathCopyPopover } from '@workspace-ui/components/path-copy/path-copy-popover';
import { DeleteIcon, EditIcon, MoreIcon } from '@workspace-ui/icons/interface-icons';
import { copyStatusIcon } from '../copying/copy-button';
import { type CopyHandler, copyThrough } from '../copying/copy-to-clipboard';
import type { BotTexts } from '../texts/halvet-bot-texts';
import type { SessionHistoryItem } from './session-header-model';

/**
 * A missing `onRename` or `onRemove` removes its item. The copy item stays even without `onCopy`,
 * which is passed on to `copyThrough` as it is.
 */
export interface SessionActions {
  onCopy?: CopyHandler;
  onRename?(session: SessionHistoryItem): void;
  onRemove?(session: SessionHistoryItem): void;
}

interface SessionHistoryActionMenuProps extends SessionActions {
  session: SessionHistoryItem;
  texts: BotTexts;
}

export function SessionHistoryActionMenu({
  session,
  texts,
  onCopy,
  onRename,
  onRemove,
}: SessionHistoryActionMenuProps) {
  const { copy, status } = useCopyFeedback(session.id);
  const failed = useUiLocale() === 'zh-CN' ? '复制失败，请重试' : 'Could not copy. Try again.';
  // Looks up the text by status: 'copied' gives the confirmation, 'failed' the request to try
  // again, and 'idle' nothing, which disables the popover below.
  const feedback = { idle: undefined, copied: texts.sessionIdCopied, failed }[status];
  // This trigger is itself an item of the history dropdown, so a click must not close that list,
  // or the menu would go with it.
  const trigger = (
    <DropdownItem
      className="kx-halvet-bot__history-action"
      closeOnClick={false}
      aria-label={`${texts.sessionActions} · ${session.title}`}
    >
      <MoreIcon width={16} height={16} />
    </DropdownItem>
  );
  // The copy item keeps the menu open so that its feedback can be read. Renaming is hidden only by
  // an explicit false, so a session without `canRename` can be renamed.
  return (
    <Dropdown trigger={trigger} menuClassName="kx-halvet-bot__history-action-menu">
      <PathCopyPopover label={texts.copySessionId} feedback={feedback} disabled={!feedback}>
        <DropdownItem closeOnClick={false} onClick={() => void copy(() => copyThrough(onCopy, session.id))}>
          {copyStatusIcon(status === 'copied')}
          {texts.copySessionId}
        </DropdownItem>
      </PathCopyPopover>
      {onRename && session.canRename !== false && (
        <DropdownItem onClick={() => onRename(session)}>
          <EditIcon width={14} height={14} />
          {texts.renameSessionAction}
        </DropdownItem>
      )}
      {onRemove && (
        <DropdownItem className="kx-halvet-bot__history-delete" onClick={() => onRemove(session)}>
          <DeleteIcon width={14} height={14} />
          {texts.removeSessionAction}
        </DropdownItem>
      )}
    </Dropdown>
  );
}
