/*
 * Connects the "@" menu of the editor to a reference source. The menu draws the picker, and a
 * selection adds a reference to the source instead of a mention to the text.
 */
import type { MentionConfig } from '@agent-ui/chat/sender/menus/menu-config';
import type { Editor } from '@tiptap/core';
import { type EntryRow, isEntryRow, isSelectableRow } from '@workspace-ui/components/directory-tree/tree-row';
import type { BotTexts } from '../texts/halvet-bot-texts';
import { MentionPicker } from './mention-picker';
import type { ReferenceSource } from './reference-source';

export function addReference({ selected, onChange }: ReferenceSource, { uri, name, type }: EntryRow): void {
  // The URI is the identity of a reference, so a second pick of the same one changes nothing. Only
  // three fields are copied, which keeps the tree state of the row out of the selection.
  if (!selected.some((reference) => reference.uri === uri)) onChange([...selected, { uri, name, type }]);
}

/** Chinese text may stand before an "@" without a blank. */
const isInMailAddress = ({ state }: Editor, at: number): boolean =>
  /[\w.-]/.test(state.doc.textBetween(at - 1, at));

/** Returns the settings of the "@" menu. Without a source the menu never opens. */
export function referenceMention(source: ReferenceSource | undefined, texts: BotTexts): MentionConfig {
  return {
    char: '@',
    // In "joe@" the character before the sign is "e", so the menu stays shut.
    shouldShow: ({ editor, range }) =>
      source !== undefined && editor.isFocused && !isInMailAddress(editor, range.from),
    render: (menu) => source && <MentionPicker menu={menu} source={source} texts={texts} />,
    onSelect: ({ value }, { editor, range }) => {
      // The command carries only the URI, so the row is looked up again. If it has gone or can't
      // be selected any more, the text stays as it is.
      const row = source?.rows
        .filter(isEntryRow)
        .find((entry) => entry.uri === value && isSelectableRow(entry));
      if (!source || !row) return;
      addReference(source, row);
      editor.chain().focus().deleteRange(range).run();
    },
  };
}
