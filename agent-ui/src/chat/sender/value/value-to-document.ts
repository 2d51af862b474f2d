import type { JSONContent } from '@tiptap/core';
import { Fragment, type Node, type Schema } from '@tiptap/pm/model';
import {
  type SenderContent,
  type SenderValue,
  type SenderValueNode,
  textToValue,
  ZERO_WIDTH_CHAR,
} from './sender-value';

export const isCustomSlot = (node: Node | null | undefined): boolean => node?.attrs.isCustomSlot === true;

/** Returns content for the editor. A value is built as nodes, because parsing HTML would collapse white space. */
export function parseValue2Content(content: SenderContent, schema: Schema): JSONContent | string {
  if (!Array.isArray(content)) return content ?? '';
  return schema.node('doc', null, schema.node('paragraph', null, valueToFragment(content, schema))).toJSON();
}

/** A node that the schema can't hold is logged and left out, so that the rest of a draft survives. */
export function valueToFragment(value: SenderValue, schema: Schema): Fragment {
  const nodes: Node[] = [];
  for (const entry of value.flatMap((node) => (node.type === 'text' ? textToValue(node.text ?? '') : node))) {
    try {
      const node = createNode(entry, schema);
      if (isCustomSlot(node) && isCustomSlot(nodes.at(-1))) nodes.push(schema.text(ZERO_WIDTH_CHAR));
      nodes.push(node);
    } catch (error) {
      console.error('parseRichTextValue2Content error', error);
    }
  }
  return Fragment.fromArray(nodes);
}

function createNode({ type, text = '', attrs }: SenderValueNode, schema: Schema): Node {
  if (type === 'text') return schema.text(text);
  const node = schema.node(type, { ...attrs, isCustomSlot: true });
  if (!node.isInline) throw new RangeError(`${type} is not an inline node`);
  return node;
}
