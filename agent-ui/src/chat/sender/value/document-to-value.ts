/*
 * Turns the editor's JSON document into the flat list that makes up a value. Nodes are dispatched
 * by type, and the transformers work in document order on one shared `output`. Text goes through
 * `append`, which joins neighbouring pieces, and lists are written with a prefix that grows with
 * each level.
 */
import type { JSONContent } from '@tiptap/core';
import {
  type SenderValue,
  type SenderValueNode,
  type SenderValueNodeType,
  ZERO_WIDTH_CHAR,
} from './sender-value';

type Visit = (node: JSONContent | undefined) => void;

/** Converts one document node. It may return a value node, visit children or push to `output` itself. */
type ValueTransformer = (node: JSONContent, visit: Visit, output: SenderValue) => SenderValueNode | undefined;
export type ValueTransformers = Record<string, ValueTransformer>;

/** Flattens a document. Paragraphs are joined by hard breaks, and lists and mentions become text. */
export function documentToValue(
  document: JSONContent | undefined,
  overrides?: ValueTransformers,
): SenderValue {
  const output: SenderValue = [];
  const visit: Visit = (node) => {
    if (!node?.type) return;
    // An override fully replaces the standard transformer of its type. A node whose type is in
    // neither table is skipped together with its children.
    const result = (overrides?.[node.type] ?? TRANSFORMERS[node.type])?.(node, visit, output);
    if (result) append(output, result);
  };
  visit(document);
  return output;
}

/**
 * Adjacent texts are joined and an empty text is dropped. A copy is pushed because a later call
 * changes the last entry in place.
 */
function append(output: SenderValue, node: SenderValueNode): void {
  const last = output.at(-1);
  if (node.type !== 'text') output.push(node);
  else if (last?.type === 'text' && last.text) last.text += node.text ?? '';
  else if (node.text !== '') output.push({ ...node });
}

const tag: ValueTransformer = ({ type, attrs }) => ({
  type: type as SenderValueNodeType,
  attrs: { ...attrs },
});

/**
 * The extra text lets `valueToText` include the link's URL or the pasted content.
 */
const tagWithText =
  (attribute: string): ValueTransformer =>
  ({ type, attrs }) => ({
    type: type as SenderValueNodeType,
    attrs: { ...attrs },
    text: attrs?.[attribute] ?? '',
  });

const list: ValueTransformer = (node, visit, output) => void writeList(node, '', visit, output);

const TRANSFORMERS: ValueTransformers = {
  doc({ content = [] }, visit, output) {
    content.forEach((block, index) => {
      if (index > 0) output.push({ type: 'hardBreak' });
      visit(block);
    });
  },
  paragraph: ({ content = [] }, visit) => void content.forEach(visit),
  bulletList: list,
  orderedList: list,
  // A text that is just the separator between two tags becomes empty, and `append` then drops it.
  text: ({ text = '' }) => ({ type: 'text', text: text === ZERO_WIDTH_CHAR ? '' : text }),
  hardBreak: () => ({ type: 'hardBreak' }),
  mediaTagSlot: tag,
  modeTagSlot: tag,
  skillTagSlot: tag,
  selectSlot: tag,
  inputSlot: tag,
  linkTagSlot: tagWithText('src'),
  longTextTagSlot: tagWithText('content'),
  mention: ({ attrs }) => ({
    type: 'text',
    text: `${attrs?.mentionSuggestionChar ?? '@'}${attrs?.label ?? attrs?.id ?? ''}`,
  }),
};

function writeList(node: JSONContent, prefix: string, visit: Visit, output: SenderValue): void {
  node.content?.forEach((item, index) => {
    const marker = node.type === 'orderedList' ? `${(node.attrs?.start ?? 1) + index}. ` : '- ';
    // Further lines of an item align with its text. A list that starts at 9 has the markers `9. `
    // and `10. `, so these lines are indented by 3 and then 4 spaces.
    const continuation = prefix + ' '.repeat(marker.length);
    if (index > 0) output.push({ type: 'hardBreak' });
    // The marker is written before the children, so the text of a first paragraph joins it: `- `
    // and `milk` become `- milk`.
    append(output, { type: 'text', text: prefix + marker });

    item.content?.forEach((child, childIndex) => {
      if (childIndex > 0) output.push({ type: 'hardBreak' });
      if (child.type === 'bulletList' || child.type === 'orderedList') {
        // `visit` would restart the nested list with an empty prefix. Calling `writeList` directly
        // keeps the indentation, but also means that overrides aren't consulted for nested lists.
        writeList(child, continuation, visit, output);
        return;
      }
      if (childIndex > 0) append(output, { type: 'text', text: continuation });
      visit(child);
    });
  });
}
