import type { Editor, Extensions } from '@tiptap/core';
import type { Node, Slice } from '@tiptap/pm/model';
import type { CSSProperties, Ref } from 'react';
import type { MenuConfigs } from '../menus/menu-config';
import type { TagConfigs } from '../tags/tag-config';
import type { ValueTransformers } from '../value/document-to-value';
import type { SenderContent, SenderValue, SenderValueNode } from '../value/sender-value';

export interface RichTextAreaHandle {
  getValue(): SenderValue;
  setValue(value: SenderContent | ((current: SenderValue) => SenderContent)): void;
  getEditor(): Editor | null;
  /** Empties the undo history. */
  clearStack(): void;
}

interface MaxLengthExceeded {
  maxLength: number;
  preLength: number;
  nextLength: number;
  preValue: SenderValue;
  nextValue: SenderValue;
}

export interface RichTextAreaProps extends MenuConfigs, TagConfigs {
  ref?: Ref<RichTextAreaHandle>;
  defaultValue?: SenderContent;
  onChange?(value: SenderValue): void;
  /** Called when Enter asks for a send. */
  handleSend?(event: KeyboardEvent): void;
  placeholder?: string;
  /** The accessible name. Defaults to the placeholder. */
  ariaLabel?: string;
  minRows?: number;
  maxRows?: number;
  lineHeight?: number;
  style?: CSSProperties;
  className?: string;
  disabled?: boolean;
  /** A change that would make the text longer than this is refused whole. */
  maxLength?: number;
  onMaxLengthExceed?(refusal: MaxLengthExceeded): void;
  /** Returns the text that a leaf node counts as. */
  getTextCount?(leaf: Node): string;
  onPaste?(event: ClipboardEvent, slice: Slice): void;
  /** Called when the clipboard holds files and no plain text. */
  onPasteFile?(files: File[], slice: Slice): void;
  onRemoveModeTag?(tag: SenderValueNode, editor: Editor): void;
  /** Further nodes, such as `MediaTagSlot`. Keep the array stable: a new one rebuilds the editor. */
  extensions?: Extensions;
  immediatelyRender?: boolean;
  transformerJson2Value?: ValueTransformers;
}
