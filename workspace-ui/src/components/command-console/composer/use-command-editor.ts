/*
 * Turns a controlled text value into the behaviour of a command input. Each render derives the
 * completion, the active row and the inline completion from `value` and three small pieces of
 * state, two of which remember the text they belong to and so lapse when the value changes. A key
 * press goes through `resolveComposerKey`, which picks an action, and then `perform`, which
 * carries it out. Edits go through `change`, which ends recall, dismissal and highlight together;
 * a recalled line takes its own path.
 */
import { isComposing } from '@ui-base/controls/is-composing';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import type { CommandGroup, CommandListEntry } from '../command-list-entry';
import { buildCommandCompletion } from '../completion/build-command-completion';
import { inlineCompletion } from '../completion/inline-completion';
import { type KeyAction, resolveComposerKey } from './resolve-composer-key';
import { useFocusReturn } from './use-focus-return';
import { useHistoryRecall } from './use-history-recall';

interface EditorOptions {
  value: string;
  history: readonly { command: string }[];
  commands: readonly CommandListEntry[];
  commandGroups: readonly CommandGroup[];
  busy: boolean;
  isEditable: boolean;
  onValueChange?(value: string): void;
  onSubmit?(line: string): void;
}

export type CommandEditor = ReturnType<typeof useCommandEditor>;

/** The editing behaviour of the command input: completion, recall and submission. */
export function useCommandEditor({
  value,
  history,
  commands,
  commandGroups,
  busy,
  isEditable,
  onValueChange,
  onSubmit,
}: EditorOptions) {
  const paletteId = useId();
  const inputRef = useRef<HTMLTextAreaElement>(null);
  const recall = useHistoryRecall(history, value);
  const expectFocusBack = useFocusReturn(inputRef, busy);
  // Holds the text that was dismissed instead of a flag: after a dismissal at `ta`, the value
  // `tas` no longer matches and completion is enabled again.
  const [dismissedText, setDismissedText] = useState<string>();
  const [paletteScope, setPaletteScope] = useState<string>();
  const [active, setActive] = useState<{ text: string; index: number }>();

  const isEnabled = useSurfaceActive() && isEditable && value !== dismissedText;
  const completion = buildCommandCompletion(value, isEnabled, commands, commandGroups, paletteScope);
  const { query, options, showSuggestions } = completion;
  // A requested palette stays open only while the scope is the same.
  if (paletteScope !== undefined && paletteScope !== query.scope) setPaletteScope(undefined);
  // A highlight counts only for the text it was made on and while its row exists. With index 4 and
  // a list of 3 options, this gives -1, meaning no row.
  const activeIndex = active?.text === value && active.index < options.length ? active.index : -1;
  // Index -1 reads as undefined, so the first option stands in once a keyword has been typed.
  const currentOption = options[activeIndex] ?? (query.keyword ? options[0] : undefined);
  const inline = isEnabled ? inlineCompletion(value, query, currentOption, showSuggestions) : undefined;

  const highlight = (index: number) => setActive({ text: value, index });
  const dismiss = (text: string) => {
    setDismissedText(text);
    setPaletteScope(undefined);
    setActive(undefined);
  };
  const change = (text: string) => {
    recall.reset();
    setDismissedText(undefined);
    setActive(undefined);
    onValueChange?.(text);
  };
  const setText = (text: string) => {
    if (!isEditable) return;
    change(text);
    inputRef.current?.focus({ preventScroll: true });
  };

  const perform = (action: KeyAction) => {
    switch (action.type) {
      case 'set-text':
        return setText(action.text);
      case 'highlight':
        return highlight(action.index);
      case 'dismiss':
        return dismiss(value);
      case 'open-palette':
        // A dismissal of the same text would keep completion disabled, so it has to be lifted for
        // the palette to show.
        setDismissedText(undefined);
        setActive(undefined);
        return setPaletteScope(query.scope);
      case 'recall': {
        const text = recall.step(action.step);
        // Going through `change` would reset the recall cursor that `step` has just set. The
        // dismissal takes the recalled text, as `value` still holds the old one in this render.
        onValueChange?.(text);
        return dismiss(text);
      }
      case 'submit':
        if (!value.trim()) return;
        // Must come before `onSubmit`, since the input can lose its focus as soon as the command
        // makes it busy.
        expectFocusBack();
        return onSubmit?.(value.trim());
    }
  };

  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    if (!isEditable || isComposing(event.nativeEvent)) return;
    const { selectionStart, selectionEnd } = event.currentTarget;
    const action = resolveComposerKey(event, {
      text: value,
      selectionStart,
      selectionEnd,
      completion,
      inline,
      activeIndex,
      hasHistory: history.length > 0,
      isRecalling: recall.isRecalling,
    });
    // Keys without an action keep the browser's default, such as typing a character.
    if (!action) return;
    event.preventDefault();
    perform(action);
  };

  return {
    paletteId,
    inputRef,
    completion,
    inline,
    activeIndex,
    highlight,
    change,
    setText,
    onKeyDown,
    dismiss: () => dismiss(value),
    onFocus: () => setDismissedText(undefined),
  };
}
