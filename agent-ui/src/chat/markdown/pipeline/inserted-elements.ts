import type { Element } from 'hast';
import type { ReactNode } from 'react';

/** An offset, or a pair [start, end) of offsets into the markdown text. */
type TextRange = number | readonly [number, number];

export interface InsertedElement {
  range: TextRange;
  type?: keyof typeof SEPARATORS;
  /** In raw mode `render` returns markdown, which is inserted as source. */
  mode?: 'raw';
  render(text: string): ReactNode;
}

interface TextSlotContext {
  text: string;
  targetText: string;
  start: number;
  end: number;
  placement: 'before' | 'after' | 'replace';
  index: number;
  source: string;
}

export type TextSlot = (
  | { at: number; placement?: 'before' | 'after' }
  | { range: TextRange; placement?: TextSlotContext['placement'] }
) & {
  display?: InsertedElement['type'];
  mode?: 'raw';
  render: ReactNode | ((context: TextSlotContext) => ReactNode);
};

export const SLOT_TAG = 'agentic-markdown-slot';

const SEPARATORS = { inline: '', newline: '\n', block: '\n\n' };

export function textSlotsToInsertedElements(source: string, slots: readonly TextSlot[]): InsertedElement[] {
  return slots.map((slot, index) => {
    const [start, end] = boundsOf('at' in slot ? slot.at : slot.range);
    const placement = slot.placement ?? ('at' in slot ? 'after' : 'replace');
    const targetText = source.slice(start, end);
    return {
      range: { before: start, after: end, replace: [start, end] as const }[placement],
      type: slot.display,
      mode: slot.mode,
      render: (text = targetText) =>
        typeof slot.render === 'function'
          ? slot.render({ text, targetText, start, end, placement, index, source })
          : slot.render,
    };
  });
}

/** Replaces each element's range by its raw markdown or by a placeholder. The ranges must not overlap. */
export function applyInsertedElements(source: string, elements: readonly InsertedElement[]): string {
  const replacements = elements.flatMap((element, index) => {
    const [start, end] = boundsOf(element.range);
    if (start < 0 || end < start || start > source.length) return [];
    const text = source.slice(start, end);
    const content = element.mode === 'raw' ? element.render(text) : placeholder(index, text);
    if (typeof content !== 'string') return [];
    const separator = SEPARATORS[element.type ?? 'inline'];
    return { start, end, text: separator + content + separator };
  });
  let result = '';
  let position = 0;
  for (const { start, end, text } of replacements.toSorted((a, b) => a.start - b.start)) {
    result += source.slice(position, start) + text;
    position = Math.max(position, end);
  }
  return result + source.slice(position);
}

/** Returns nothing for a malformed placeholder, which any markdown author can write. */
export function readSlotPlaceholder(element: Element): { index: number; text: string } | undefined {
  if (element.tagName !== SLOT_TAG) return undefined;
  const read = (wanted: string) =>
    Object.entries(element.properties).find(
      ([name]) => name.replaceAll('-', '').toLowerCase() === wanted,
    )?.[1];
  const index = Number.parseInt(String(read('dataslotindex')), 10);
  const encoded = read('dataslottext');
  if (Number.isNaN(index) || typeof encoded !== 'string') return undefined;
  try {
    return { index, text: decodeBase64Utf8(encoded) };
  } catch {
    return undefined;
  }
}

function boundsOf(range: TextRange): readonly [number, number] {
  return typeof range === 'number' ? [range, range] : range;
}

function placeholder(index: number, text: string): string {
  return `<${SLOT_TAG} data-slot-index="${index}" data-slot-text="${encodeBase64Utf8(text)}"></${SLOT_TAG}>`;
}

function encodeBase64Utf8(text: string): string {
  return btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(''));
}

function decodeBase64Utf8(encoded: string): string {
  return new TextDecoder().decode(Uint8Array.from(atob(encoded), (character) => character.charCodeAt(0)));
}
