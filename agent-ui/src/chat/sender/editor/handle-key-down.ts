import type { Editor } from '@tiptap/core';
import { isComposing } from '@ui-base/controls/is-composing';
import { isMenuActive } from '../menus/menu-extensions';

/** The editor's own keys, asked before any extension. Returns whether the key was handled. */
export function handleKeyDown(
  editor: Editor,
  event: KeyboardEvent,
  send?: (event: KeyboardEvent) => void,
): boolean {
  // The Enter that confirms a composition neither sends nor breaks the line.
  if (isComposing(event)) return event.key === 'Enter';
  if (!editor.isEditable || isMenuActive(editor.state)) return false;

  if (event.key === 'Backspace')
    return isAtStartOfListItem(editor) && editor.commands.liftListItem('listItem');
  if (event.key !== 'Enter') return false;
  if (event.shiftKey) startNewLine(editor);
  else send?.(event);
  return true;
}

function isAtStartOfListItem({ state }: Editor): boolean {
  const { empty, $from } = state.selection;
  return (
    empty && $from.parentOffset === 0 && $from.node(-1)?.type.name === 'listItem' && $from.index(-1) === 0
  );
}

function startNewLine(editor: Editor): void {
  const isInList = editor.isActive('listItem');
  if (isInList && (editor.commands.splitListItem('listItem') || editor.commands.liftListItem('listItem')))
    return;
  editor.commands.splitBlock();
}
