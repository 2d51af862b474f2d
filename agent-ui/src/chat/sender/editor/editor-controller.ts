/*
 * Translates between the editor's document and the value that the host sees. Values enter through
 * `initialContent` and `setValue`, and leave through `getValueFromJson`, which applies the host's
 * transformer. Each reported change is also stored, and `initialContent` starts from it.
 */
import type { Editor, JSONContent } from '@tiptap/core';
import type { Slice } from '@tiptap/pm/model';
import { EditorState } from '@tiptap/pm/state';
import type { MenuLists } from '../menus/menu-extensions';
import { documentToValue } from '../value/document-to-value';
import { findValueNode, type SenderContent, type SenderValue, valueToText } from '../value/sender-value';
import { parseValue2Content } from '../value/value-to-document';
import type { RichTextAreaProps } from './rich-text-area-props';

export const KEEP_WHITE_SPACE = { preserveWhitespace: 'full' } as const;

/** Connects one rich text area to its editor. Extensions read the latest props here, so they are built once. */
export class SenderEditorController {
  editor: Editor | null = null;
  props: RichTextAreaProps;
  readonly menuLists: MenuLists = {};
  /** The content that a new editor starts with. It follows every change, so that a rebuild keeps the draft. */
  #content: SenderContent;

  constructor(props: RichTextAreaProps) {
    this.props = props;
    // The default value is read just once; later changes to that prop have no effect here.
    this.#content = props.defaultValue;
  }

  /**
   * An arrow function, so it can be handed over without its controller.
   */
  readonly getProps = (): RichTextAreaProps => this.props;

  initialContent(editor: Editor): JSONContent | string {
    return parseValue2Content(this.#content, editor.schema);
  }

  getValue(): SenderValue {
    return this.getValueFromJson(this.editor?.getJSON());
  }

  getValueFromJson(document: JSONContent | undefined): SenderValue {
    return documentToValue(document, this.props.transformerJson2Value);
  }

  setValue(value: SenderContent): void {
    const { editor } = this;
    if (!editor || editor.isDestroyed) return;
    editor.commands.setContent(parseValue2Content(value, editor.schema), { parseOptions: KEEP_WHITE_SPACE });
  }

  /**
   * Empties the undo history: a state created anew initializes its plugins again, while the
   * document, selection and stored marks carry over. No transaction is dispatched.
   */
  clearStack(): void {
    if (!this.editor || this.editor.isDestroyed) return;
    const { doc, selection, storedMarks, plugins } = this.editor.state;
    this.editor.view.updateState(EditorState.create({ doc, selection, storedMarks, plugins }));
  }

  serializeClipboardText({ content }: Slice): string {
    // A slice cut from within a line starts with inline nodes, which need a paragraph around them.
    // An empty slice serializes to null, hence the fallback to an empty list.
    const type = content.firstChild?.isInline ? 'paragraph' : 'doc';
    return valueToText(this.getValueFromJson({ type, content: content.toJSON() ?? [] }));
  }

  reportChange(editor: Editor, before: JSONContent): void {
    const value = this.getValueFromJson(editor.getJSON());
    // Stored before the callbacks run, so they already find the new draft in place.
    this.#content = value;
    const { onChange, onRemoveModeTag } = this.props;
    onChange?.(value);
    // A removal is reported if the tag was in `before` and is gone now. Swapping one tag for
    // another doesn't count.
    if (!onRemoveModeTag || findValueNode(value, 'modeTagSlot')) return;
    const removed = findValueNode(this.getValueFromJson(before), 'modeTagSlot');
    if (removed) onRemoveModeTag(removed, editor);
  }
}
