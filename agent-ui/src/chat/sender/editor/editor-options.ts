/*
 * Builds the Tiptap options for one rich text area: the extensions that form its schema and
 * plugins, and the ProseMirror props for keys, paste, copy and ARIA attributes. The options are
 * made once per editor, so the callbacks here read `controller.props` when they run and see the
 * props of the latest render. Host extensions are appended to the built-in ones. Keys go first to
 * `handleKeyDown`, and a paste not claimed here goes on to the paste plugins.
 */
import type { EditorOptions, Extensions } from '@tiptap/core';
import { Document } from '@tiptap/extension-document';
import { HardBreak } from '@tiptap/extension-hard-break';
import { Paragraph } from '@tiptap/extension-paragraph';
import { Text } from '@tiptap/extension-text';
import { Placeholder, UndoRedo } from '@tiptap/extensions';
import type { EditorProps } from '@tiptap/pm/view';
import { createMenuExtensions } from '../menus/menu-extensions';
import { InputSlot } from '../tags/input-slot';
import { createLinkTagExtension } from '../tags/link-tag';
import { createLongTextTagExtension } from '../tags/long-text-tag';
import { SelectSlot } from '../tags/select-slot';
import { ModeTagSlot, SkillTagSlot } from '../tags/simple-tags';
import { createDragState } from './drag-state';
import { KEEP_WHITE_SPACE, type SenderEditorController } from './editor-controller';
import { handleKeyDown } from './handle-key-down';
import { BulletList, ListItem, OrderedList } from './lists';
import { createMaxLengthExtension } from './max-length';
import { createModePlaceholder } from './mode-placeholder';
import { PlainTextPaste } from './plain-text-paste';
import { PositionTracker } from './position-tracker';
import { SlotSeparators } from './slot-separators';

/** `block` is the class of the rich text area, from which the classes of its nodes are derived. */
export function createEditorOptions(
  controller: SenderEditorController,
  block: string,
  hostExtensions: Extensions = [],
): Partial<EditorOptions> {
  return {
    extensions: [...createExtensions(controller, block), ...hostExtensions],
    editorProps: createEditorProps(controller),
    injectCSS: false,
    parseOptions: KEEP_WHITE_SPACE,
    onBeforeCreate({ editor }) {
      // Only now does the schema exist against which the value is checked.
      editor.options.content = controller.initialContent(editor);
      // Sets the starting state alone; `RichTextArea` calls `setEditable` when `disabled` changes
      // later.
      editor.options.editable = !controller.props.disabled;
    },
    // The editor already holds the new document here, so the earlier one is taken from the
    // transaction and passed as JSON.
    onUpdate: ({ editor, transaction }) => controller.reportChange(editor, transaction.before.toJSON()),
  };
}

function createExtensions(controller: SenderEditorController, block: string): Extensions {
  // `getProps` is called detached from the controller, so it must not depend on `this`.
  const { getProps } = controller;
  const getPlaceholder = () => getProps().placeholder ?? '';
  const withClass = (name: string) => ({ HTMLAttributes: { class: `${block}-${name}` } });
  // The nodes refer to each other by name: both lists need `listItem`, which needs `paragraph`.
  // Leaving one out makes ProseMirror fail when it builds the schema.
  return [
    Document,
    Paragraph.configure(withClass('paragraph')),
    Text,
    HardBreak,
    UndoRedo,
    BulletList.configure(withClass('bullet-list')),
    OrderedList.configure(withClass('ordered-list')),
    ListItem.configure(withClass('list-item')),
    ModeTagSlot,
    SkillTagSlot,
    SelectSlot,
    InputSlot,
    ...createMenuExtensions(getProps, controller.menuLists),
    createLinkTagExtension(getProps),
    createLongTextTagExtension(getProps),
    createMaxLengthExtension(controller),
    Placeholder.configure({ showOnlyWhenEditable: false, placeholder: getPlaceholder }),
    createModePlaceholder(`${block}-placeholder`, getPlaceholder),
    SlotSeparators,
    PlainTextPaste,
    createDragState(`${block}-dragging`),
    PositionTracker,
  ];
}

function createEditorProps(controller: SenderEditorController): EditorProps {
  return {
    // A function, so that ProseMirror asks again on each view update. A missing `ariaLabel` falls
    // back to the placeholder, but an empty one is kept.
    attributes() {
      const { ariaLabel, placeholder = '', disabled = false } = controller.props;
      return {
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-label': ariaLabel ?? placeholder,
        'aria-readonly': `${disabled}`,
      };
    },
    handleKeyDown: (_, event) =>
      !!controller.editor && handleKeyDown(controller.editor, event, controller.props.handleSend),
    clipboardTextSerializer: (slice) => controller.serializeClipboardText(slice),
    handlePaste(_, event, slice) {
      const { onPaste, onPasteFile } = controller.props;
      const files = [...(event.clipboardData?.files ?? [])];
      // A clipboard with files and also plain text, as some programs write for copied cells,
      // counts as a text paste.
      const isFilePaste = !!onPasteFile && files.length > 0 && !event.clipboardData?.getData('text/plain');
      if (isFilePaste) {
        onPasteFile(files, slice);
        event.preventDefault();
      }
      // `onPaste` runs for file pastes too, and its result is ignored. The returned flag alone
      // decides whether ProseMirror goes on to insert the content.
      onPaste?.(event, slice);
      return isFilePaste;
    },
  };
}
