/*
 * Draws the control of the skill card: a button that shows the chosen skill and opens a tree
 * picker, with a second button that opens the skill's file. The form field holds the value, and
 * this component keeps just the open state of the picker. A single offered skill is passed to the
 * prefill with `resolveSkill` as its check, and the selector is locked while that check runs.
 * Display and picker work with the URI of the skill file, whereas the field may hold another
 * spelling.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { resolveSkill } from '@workspace-ui/compile/directory-checks';
import { normalizeHalvetUri, SKILL_FILE_NAME, skillFileUri } from '@workspace-ui/compile/uri-rules';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import { ContextTreePickerDialog } from '@workspace-ui/components/context-picker/compile/context-tree-picker-dialog';
import type { FieldState } from '@workspace-ui/components/halvet-bot/cards/form/interaction-fields';
import { usePickerOpen } from '@workspace-ui/components/halvet-bot/cards/form/use-picker-open';
import { ArrowUpRightIcon, ChevronDownIcon } from '@workspace-ui/icons/interface-icons';
import { useRef } from 'react';
import type { FieldScope } from './field-scope';
import { SelectionPopover } from './selection-popover';
import { useSuggestionPrefill } from './use-suggestion-prefill';

interface CompileSkillFieldProps {
  field: FieldState;
  scope: FieldScope;
  /**
   * Used as the title of the picker dialog.
   */
  question: string;
  /** The URIs of the skills that the bot offers. */
  candidates: readonly string[];
}

export function CompileSkillField({ field, scope, question, candidates }: CompileSkillFieldProps) {
  const { onOpenUri } = scope;
  const labels = compileCardLabels();
  // Also handed to the dialog as its trigger.
  const selector = useRef<HTMLButtonElement>(null);
  // Prefilling makes sense just when there is no choice to make. With two or more candidates, or
  // one that does not normalise, the list is empty and nothing is suggested.
  const onlyCandidate =
    candidates.length === 1 ? candidates.flatMap((uri) => normalizeHalvetUri(uri) ?? []) : [];
  const { checking, markEdited } = useSuggestionPrefill(field, onlyCandidate, scope, resolveSkill);
  // Locking the selector during the check keeps a manual choice from competing with the prefilled
  // one.
  const disabled = field.disabled || checking;
  const [isOpen, setOpen] = usePickerOpen(disabled);
  // An empty value stays empty instead of becoming a file URI, and the button then shows its
  // placeholder text.
  const fileUri = field.value && skillFileUri(field.value);
  // The details button needs a handler from the host and a value that is a valid URI, and it is
  // locked along with the selector.
  const canOpen = !disabled && onOpenUri !== undefined && normalizeHalvetUri(field.value) !== undefined;

  const openPicker = () => {
    // The field counts as edited once the picker opens, even if the dialog is then cancelled.
    markEdited();
    setOpen(true);
  };
  // The picker deals in file URIs, so candidates are compared in that form. If the bot offered a
  // skill's directory and the user picks the `SKILL.md` in it, the field gets the directory back.
  // A skill that was not offered is stored as the picker returned it.
  const choose = (uri: string) => {
    // The bot gets its own spelling of a candidate back.
    field.onChange(candidates.find((candidate) => skillFileUri(candidate) === uri) ?? uri);
    setOpen(false);
  };

  return (
    <div className="kx-halvet-bot__compile-skill">
      <div className="kx-halvet-bot__compile-skill-label">
        skill
        <SelectionPopover uris={[fileUri]} disabled={!canOpen}>
          <Button
            variant="text"
            size="small"
            className="kx-halvet-bot__interaction-option-action"
            disabled={!canOpen}
            onClick={() => onOpenUri?.(fileUri)}
          >
            {labels.skillDetails}
            <ArrowUpRightIcon aria-hidden="true" />
          </Button>
        </SelectionPopover>
      </div>
      <div className="kx-halvet-bot__compile-selection">
        <SelectionPopover uris={[fileUri]} disabled={disabled || isOpen}>
          <button
            {...field.controlProps}
            ref={selector}
            type="button"
            className="kx-halvet-bot__compile-selector"
            data-placeholder={!fileUri || undefined}
            aria-haspopup="dialog"
            aria-expanded={isOpen}
            disabled={disabled}
            onClick={openPicker}
          >
            <span className="kx-halvet-bot__compile-selector-path">
              {fileUri ? abbreviateSkillUri(fileUri) : labels.chooseCustomSkill}
            </span>
            <ChevronDownIcon className="kx-halvet-bot__compile-selector-chevron" aria-hidden="true" />
          </button>
        </SelectionPopover>
      </div>
      {checking && (
        <div role="status" className="kx-form-field__description">
          {labels.checkingSelection}
        </div>
      )}
      {isOpen && (
        <ContextTreePickerDialog
          mode="skill"
          question={question}
          initial={fileUri ? [{ uri: fileUri, name: SKILL_FILE_NAME, type: 'file' }] : []}
          scope={scope}
          triggerRef={selector}
          onCancel={() => setOpen(false)}
          onConfirm={([chosen]) => chosen && choose(chosen.uri)}
        />
      )}
    </div>
  );
}

/**
 * Shortens the text on the button; the popover still receives the full URI. After the root,
 * `user/u/skills/x/SKILL.md` has five segments and becomes `user/.../SKILL.md`, while a path of
 * two segments such as `x/SKILL.md` is kept whole, as there is nothing between its ends to leave
 * out.
 */
function abbreviateSkillUri(fileUri: string): string {
  const segments = fileUri.slice(ROOT_URI.length).split('/');
  return segments.length > 2 ? `${ROOT_URI}${segments[0]}/.../${SKILL_FILE_NAME}` : fileUri;
}
