/*
 * Draws the control of the source card: a selector that opens a tree picker, the chosen
 * directories as tags, and a button that clears them. The field's text is the one record of the
 * selection; the URI list is derived from it on each render and joined into text again on a
 * change. Picking, removing and clearing go through `change`, which marks the field as edited
 * before it writes. Suggested sources come in through the prefill, with `resolveSource` as its
 * check.
 */
import { uriBaseName } from '@shared/slash-paths';
import { resolveSource } from '@workspace-ui/compile/directory-checks';
import { uniqueLines, withoutReadOnlyLines } from '@workspace-ui/compile/source-uris';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import { ContextTreePickerDialog } from '@workspace-ui/components/context-picker/compile/context-tree-picker-dialog';
import type { FieldState } from '@workspace-ui/components/halvet-bot/cards/form/interaction-fields';
import { usePickerOpen } from '@workspace-ui/components/halvet-bot/cards/form/use-picker-open';
import { ChevronDownIcon, FolderIcon } from '@workspace-ui/icons/interface-icons';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { useRef } from 'react';
import { CompileSourceTags } from './compile-source-tags';
import type { FieldScope } from './field-scope';
import { useSuggestionPrefill } from './use-suggestion-prefill';

interface CompileSourceFieldProps {
  /** The value has one URI per line. */
  field: FieldState;
  scope: FieldScope;
  question: string;
  /**
   * Handed to the prefill, and not listed in the control as choices.
   */
  suggestions: readonly string[];
}

export function CompileSourceField({ field, scope, question, suggestions }: CompileSourceFieldProps) {
  const { disabled, controlProps } = field;
  const labels = compileCardLabels();
  const selector = useRef<HTMLButtonElement>(null);
  // Depends on the field's own disabled state alone, so the selector is not locked while
  // suggestions are being checked, unlike in the skill field.
  const [isOpen, setOpen] = usePickerOpen(disabled);
  const { markEdited } = useSuggestionPrefill(field, suggestions, scope, resolveSource);
  // Repeated lines collapse here, so one directory gives one tag and can be removed in one step.
  const uris = uniqueLines(field.value);
  const isEmpty = uris.length === 0;
  // The clear button is hidden while the picker is open, so the value cannot be emptied behind a
  // dialog that started from it.
  const isClearable = !isEmpty && !disabled && !isOpen;

  const openPicker = () => {
    // Marks the field even if the user later cancels, so opening the picker is enough to count as
    // an edit.
    markEdited();
    setOpen(true);
  };
  // Takes the complete new list, not a difference. The lines pass through `withoutReadOnlyLines`
  // before they are stored, so the field may end up with fewer URIs than were handed in.
  const change = (next: readonly string[]) => {
    markEdited();
    field.onChange(withoutReadOnlyLines(next.join('\n')));
  };
  // Serves both a single tag and the clear button: from `a`, `b` and `c`, removing `b` stores `a`
  // and `c` on two lines, and removing the whole list stores an empty text.
  const remove = (removed: readonly string[]) => {
    change(uris.filter((uri) => !removed.includes(uri)));
    // The clear button disappears with the last URI, and keyboard focus would be lost with it, so
    // focus moves to the selector, which stays in place.
    selector.current?.focus();
  };

  return (
    <div className="kx-halvet-bot__compile-source">
      <div className="kx-halvet-bot__compile-source-selection" data-clearable={isClearable || undefined}>
        <button
          {...controlProps}
          ref={selector}
          type="button"
          className="kx-halvet-bot__compile-selector"
          data-placeholder={isEmpty || undefined}
          aria-labelledby={undefined}
          aria-label={labels.sourceDirectoryPlaceholder}
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          disabled={disabled}
          onClick={openPicker}
        >
          {isEmpty && <FolderIcon width={14} height={14} aria-hidden="true" />}
          {isEmpty && (
            <span className="kx-halvet-bot__compile-selector-path">{labels.sourceDirectoryPlaceholder}</span>
          )}
          <ChevronDownIcon className="kx-halvet-bot__compile-selector-chevron" aria-hidden="true" />
        </button>
        {!isEmpty && (
          <CompileSourceTags
            uris={uris}
            scope={scope}
            disabled={disabled}
            isPickerOpen={isOpen}
            onRemove={(uri) => remove([uri])}
            onShowAll={openPicker}
          />
        )}
        {isClearable && (
          <button
            type="button"
            className="kx-halvet-bot__compile-source-clear"
            aria-label={labels.clearSources}
            title={labels.clearSources}
            onClick={() => remove(uris)}
          >
            <RemoveIcon width={14} height={14} aria-hidden="true" />
          </button>
        )}
      </div>
      {isOpen && (
        <ContextTreePickerDialog
          mode="source"
          question={question}
          initial={uris.map((uri) => ({ uri, name: uriBaseName(uri), type: 'directory' }))}
          scope={scope}
          triggerRef={selector}
          onOpenUri={scope.onOpenUri}
          onCancel={() => setOpen(false)}
          onConfirm={(items) => {
            // The confirmed items replace the selection instead of adding to it. This works
            // because the picker starts with the current URIs, so those left selected come back
            // among the items.
            change(items.map(({ uri }) => uri));
            setOpen(false);
          }}
        />
      )}
    </div>
  );
}
