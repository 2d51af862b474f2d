/*
 * Keeps the history list and the rename or delete dialog in step, with at most one pending action.
 * Opening the list tells the host and lets the auto-load hook fetch pages. Choosing an action
 * closes the list and stores the session with the scope it was chosen in. The dialog then stays
 * until it closes itself or that scope changes.
 */
import { Dropdown } from '@ui-base/controls/dropdown/dropdown';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { HistoryIcon } from '@workspace-ui/icons/interface-icons';
import { useRef, useState } from 'react';
import type { CopyHandler } from '../copying/copy-to-clipboard';
import type { BotTexts } from '../texts/halvet-bot-texts';
import type { SessionHeaderModel, SessionHistoryItem } from './session-header-model';
import { SessionHistory } from './session-history';
import { type SessionActionKind, SessionNameDialog } from './session-name-dialog';
import { useSessionHistoryAutoLoad } from './use-session-history-auto-load';

interface ManagedSessionHistoryProps {
  sessions: SessionHeaderModel;
  texts: BotTexts;
  onCopy?: CopyHandler;
  onSelect(id: string): void;
}

interface PendingAction {
  kind: SessionActionKind;
  session: SessionHistoryItem;
  /**
   * The value of `actionScope` at the moment of the click, compared again on each render.
   */
  scope: unknown;
}

/** Returns what identifies the list that an action applies to, or nothing if the action isn't offered. */
function actionScope(sessions: SessionHeaderModel, kind: SessionActionKind): unknown {
  const operation = kind === 'rename' ? sessions.onRename : sessions.onRemove;
  // Without a `scopeKey` the handler itself is the identity. A host that passes neither a key nor
  // a stable handler loses the dialog on its next render.
  return operation && (sessions.scopeKey ?? operation);
}

/** The history button, with its list of sessions and the dialog that renames or deletes one. */
export function ManagedSessionHistory({ sessions, texts, onCopy, onSelect }: ManagedSessionHistoryProps) {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const [pending, setPending] = useState<PendingAction>();
  const isActive = useSurfaceActive();
  // Set during render, so React renders again at once and no open list is painted on an inactive
  // surface.
  if (open && !isActive) setOpen(false);
  // If the action was chosen under scope 'one' and the key is now 'two', the dialog goes away
  // before it can act on the wrong list. A handler that is withdrawn gives undefined and has the
  // same effect.
  if (pending && pending.scope !== actionScope(sessions, pending.kind)) setPending(undefined);

  // Closing the list also starts a new loading pass, which aborts the page that is still being
  // fetched.
  const paging = useSessionHistoryAutoLoad(open, sessions);
  const isLoading = Boolean(sessions.isLoading) || paging.loading;

  const changeOpen = (next: boolean) => {
    setOpen(next);
    if (next) sessions.onOpenHistory?.();
  };
  // The scope is taken at the click, not when the dialog is confirmed, or a change in between
  // would go unnoticed.
  const startAction = (kind: SessionActionKind) => (session: SessionHistoryItem) => {
    setOpen(false);
    setPending({ kind, session, scope: actionScope(sessions, kind) });
  };
  const trigger = (
    <Button
      ref={triggerRef}
      size="small"
      variant="text"
      className="kx-halvet-bot__icon-button kx-halvet-bot__header-action"
      aria-label={texts.sessionHistory}
    >
      <HistoryIcon width={14} height={14} />
    </Button>
  );

  // An error of the list itself comes before one from paging. The load-more item is only marked as
  // disabled, and `loadMore` ignores a click while a page is loading. `onClose` clears just the
  // action it was made for, so a late end of one submission can't close the dialog of a newer
  // action.
  return (
    <>
      <Tooltip content={texts.sessionHistory} disabled={open || pending !== undefined} focusVisibleOnly>
        <span className="kx-halvet-bot__popover-anchor">
          <Dropdown
            trigger={trigger}
            open={open}
            onOpenChange={changeOpen}
            className="kx-halvet-bot__history-popover"
            menuClassName="kx-halvet-bot__managed-session-history"
          >
            <SessionHistory
              items={sessions.items}
              currentId={sessions.currentId}
              isLoading={isLoading}
              error={sessions.error || paging.error}
              texts={texts}
              onSelect={onSelect}
              onCopy={onCopy}
              onRename={sessions.onRename && startAction('rename')}
              onRemove={sessions.onRemove && startAction('remove')}
            />
            {paging.canLoad && (
              <DropdownItem
                className="kx-halvet-bot__history-load-more"
                closeOnClick={false}
                aria-disabled={isLoading}
                onClick={() => void paging.loadMore()}
              >
                {isLoading ? texts.loading : texts.loadMore}
              </DropdownItem>
            )}
          </Dropdown>
        </span>
      </Tooltip>
      {pending && (
        <SessionNameDialog
          kind={pending.kind}
          session={pending.session}
          sessions={sessions}
          texts={texts}
          triggerRef={triggerRef}
          onClose={() => setPending((latest) => (latest === pending ? undefined : latest))}
        />
      )}
    </>
  );
}
