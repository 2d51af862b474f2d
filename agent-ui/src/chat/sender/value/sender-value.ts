/** The kinds of node in a value. They are also the node names of the editor's schema. */
export const SenderValueNodeType = {
  TEXT: 'text',
  HARD_BREAK: 'hardBreak',
  MediaTag: 'mediaTagSlot',
  skillTag: 'skillTagSlot',
  ModeTag: 'modeTagSlot',
  LinkTag: 'linkTagSlot',
  Select: 'selectSlot',
  Input: 'inputSlot',
  LongTextTag: 'longTextTagSlot',
} as const;
export type SenderValueNodeType = (typeof SenderValueNodeType)[keyof typeof SenderValueNodeType];

export interface SenderValueNode {
  type: SenderValueNodeType;
  /** The text of a text node, the URL of a link tag or the content of a long-text tag. */
  text?: string;
  attrs?: Record<string, unknown>;
}

/** The content of the input as a flat list. */
export type SenderValue = SenderValueNode[];

/** Content that the editor can load. A string is read as HTML; use `textToValue` for plain text. */
export type SenderContent = SenderValue | string | null | undefined;

/** Stands between two adjacent tags, so that the caret has a place there. */
export const ZERO_WIDTH_CHAR = '\uFEFF';

export function findValueNode(value: SenderValue, type: SenderValueNodeType): SenderValueNode | undefined {
  return value.find((node) => node.type === type);
}

export function textToValue(text: string): SenderValue {
  return text.split(/\r\n?|\n/).flatMap((line, index) => {
    const nodes: SenderValue = index > 0 ? [{ type: 'hardBreak' }] : [];
    if (line) nodes.push({ type: 'text', text: line });
    return nodes;
  });
}

/** Returns the plain text of a value. Tags without a text of their own contribute nothing. */
export function valueToText(value: SenderValue): string {
  return value.map((node) => (node.type === 'hardBreak' ? '\n' : (node.text ?? ''))).join('');
}
