/*
 * Draws the picker, with or without its dialog, from what the caller passes in, and keeps no
 * selection of its own. `ContextPickerContent` works out from `rows` and `value` which rows are
 * chosen and whether they may be confirmed, then hands the result to `PickerTreePanel`. Changes go
 * back to the caller through the callbacks and return as new props.
 */
import './context-picker.css';
import { uriBaseName } from '@shared/slash-paths';
import { Button } from '@ui-base/controls/primitives/button';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { classNames } from '@ui-base/text/class-names';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { isEntryRow, isSelectableRow } from '@workspace-ui/components/directory-tree/tree-row';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { fillPlaceholders } from '@workspace-ui/i18n/translate';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { FolderIcon } from '@workspace-ui/icons/interface-icons';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import { feedbackLabels } from '@workspace-ui/notices/requests/feedback-labels';
import { contextPickerLabels } from './context-picker-labels';
import type { ContextPickerContentProps, ContextPickerProps } from './context-picker-props';
import { type ContextReference, isSameReference } from './context-reference';
import { PickerTreePanel } from './picker-tree-panel';

/** A dialog for choosing files or directories. The rows, the query and the selection belong to the caller. */
export const ContextPicker = withMonitoring(PickerDialog, 'ContextPicker');

/**
 * While closed nothing is rendered, so each opening mounts the content anew and whatever state it
 * held is gone.
 */
function PickerDialog({ open, locale, className, triggerRef, ...content }: ContextPickerProps) {
  // Must stay above the early return, because React needs the same hooks in each render.
  useTranslationRevision();
  if (!open) return null;
  // The dialog loses its close handler only when the picker is disabled. While a confirmation is
  // running it can still be closed.
  return (
    <Dialog
      open
      title={content.title ?? content.labels?.title ?? contextPickerLabels().title}
      className={classNames(
        'kx-context-picker',
        content.multiple && 'kx-context-picker--multiple',
        className,
      )}
      locale={locale}
      triggerRef={triggerRef}
      onClose={content.disabled ? undefined : content.onCancel}
    >
      <ContextPickerContent {...content} />
    </Dialog>
  );
}

/** The picker without its dialog. */
export function ContextPickerContent(props: ContextPickerContentProps) {
  const {
    rows,
    value,
    multiple = false,
    confirming,
    loading,
    isReady = true,
    error,
    onConfirm,
    slots = {},
  } = props;
  useTranslationRevision();
  const text = mergeLocaleCopy(contextPickerLabels(), props.labels);
  // Blocks changes to the selection. The cancel button looks at `disabled` alone, so it keeps
  // working during a confirmation.
  const isBlocked = Boolean(props.disabled || confirming);
  // In single mode only the first item counts: a value of `[a, b]` is shown and confirmed as
  // `[a]`. An end of undefined keeps the whole list.
  const selection = value.slice(0, multiple ? undefined : 1);
  // Holds only the chosen items that have a row in the tree, so it can be shorter than
  // `selection`.
  const chosenRows = rows
    .filter(isEntryRow)
    .filter((row) => selection.some((item) => isSameReference(item, row)));
  // An item without a row can't be checked here and doesn't stand in the way. With two items
  // chosen and one of them in the tree, that one row decides.
  const isValid = (selection.length > 0 || props.allowEmpty) && chosenRows.every(isSelectableRow);
  // The result may be the `onConfirm` function itself; only its truth matters. Without a handler
  // the button stays disabled.
  const canConfirm = isValid && isReady && !loading && !props.disabled && !props.confirmDisabled && onConfirm;

  // Made apart from the footer so that `slots.confirm` can wrap this button or show something else
  // in its place.
  const confirmButton = (
    <Button
      variant="primary"
      loading={confirming}
      disabled={!canConfirm}
      onClick={() => onConfirm?.(selection)}
    >
      {text.confirm}
    </Button>
  );
  // The selection line follows the mode unless `showSelection` is given: shown for one item,
  // hidden for several. In the footer the count appears only in multiple mode, and
  // `slots.footerStart` replaces it.
  return (
    <>
      <h2 className="kx-context-picker__title">{props.title ?? text.title}</h2>
      <div className="kx-context-picker__content" aria-busy={loading || confirming || undefined}>
        {(props.showSelection ?? !multiple) && (
          <div className="kx-context-picker__selection">
            {slots.selection ?? (
              <>
                <span>{text.selected}</span>
                {selection.length === 0 && text.unselected}
                {selection.map((item) => (
                  <ChosenItem key={item.uri} item={item} disabled={isBlocked} onOpen={props.onOpenEntry} />
                ))}
              </>
            )}
          </div>
        )}
        <PickerTreePanel
          picker={props}
          text={text}
          selection={selection}
          chosenRows={chosenRows}
          isBlocked={isBlocked}
        />
        {slots.content}
        {error && (
          <div className="kx-context-picker__error" role="alert">
            {error}
          </div>
        )}
      </div>
      <footer className="kx-context-picker__footer">
        <div>
          {slots.footerStart ??
            (multiple && fillPlaceholders(text.selectedCount, { count: selection.length }))}
        </div>
        <Button variant="text" disabled={props.disabled} onClick={props.onCancel}>
          {confirming ? feedbackLabels().close : text.cancel}
        </Button>
        {slots.confirm ? slots.confirm(confirmButton) : confirmButton}
      </footer>
    </>
  );
}

interface ChosenItemProps {
  item: ContextReference;
  disabled: boolean;
  onOpen?(item: ContextReference): void;
}

/**
 * An item without a type is drawn as a file, with an icon chosen by its name or, failing that, by
 * the last part of its address. `onOpen` receives the whole reference, not just the address.
 */
function ChosenItem({ item, disabled, onOpen }: ChosenItemProps) {
  return (
    <span className="kx-context-picker__chosen" title={item.uri}>
      {item.type === 'directory' ? (
        <FolderIcon width={14} height={14} />
      ) : (
        FileTypeIcon(item.name ?? uriBaseName(item.uri), { size: 14 })
      )}
      <ResourceLink uri={item.uri} disabled={disabled} onOpenUri={onOpen && (() => onOpen(item))}>
        {displayHalvetUri(item.uri)}
      </ResourceLink>
    </span>
  );
}
