import { parseJson } from '@shared/untyped-input';
import { type Attribute, Node } from '@tiptap/core';
import { type ReactNodeViewProps, ReactNodeViewRenderer } from '@tiptap/react';
import type { ComponentType } from 'react';

interface TagNodeOptions {
  name: string;
  /** The element that stands for the tag in HTML, which is how tags travel through the clipboard. */
  element: string;
  attributes: Record<string, Attribute>;
  view: ComponentType<ReactNodeViewProps>;
  draggable?: boolean;
  /** Custom slots are kept apart by a separator character. */
  isCustomSlot?: boolean;
  /** Keeps every event inside the view from the editor. */
  ownsEvents?: boolean;
}

/** Creates an inline node that the caret steps over as one unit. */
export function createTagNode({
  name,
  element,
  attributes,
  view,
  draggable = false,
  isCustomSlot = true,
  ownsEvents,
}: TagNodeOptions) {
  return Node.create({
    name,
    group: 'inline',
    inline: true,
    atom: true,
    selectable: false,
    draggable,
    addAttributes: () => ({
      ...attributes,
      extra: jsonAttribute('extra', 'data-extra', null),
      ...(isCustomSlot && { isCustomSlot: CUSTOM_SLOT_ATTRIBUTE }),
    }),
    parseHTML: () => [{ tag: element }],
    renderHTML: ({ HTMLAttributes }) => [element, HTMLAttributes],
    addNodeView: () => ReactNodeViewRenderer(view, ownsEvents ? { stopEvent: () => true } : {}),
  });
}

const TAG_ELEMENT = /<(?:mediaTag|linkTag|modeTag|long-text-tag|skill-tag|select|input)-slot[\s>]/i;

export const holdsTagElement = (html: string): boolean => TAG_ELEMENT.test(html);

export function textAttribute(name: string, htmlName: string, fallback: string | null = ''): Attribute {
  return {
    default: fallback,
    parseHTML: (element) => element.getAttribute(htmlName),
    renderHTML: (attributes) => (attributes[name] === fallback ? {} : { [htmlName]: attributes[name] }),
  };
}

export function jsonAttribute(name: string, htmlName: string, fallback: unknown): Attribute {
  return {
    default: fallback,
    parseHTML: (element) => parseJson(element.getAttribute(htmlName) ?? ''),
    renderHTML(attributes) {
      const json = JSON.stringify(attributes[name]);
      return json === JSON.stringify(fallback) ? {} : { [htmlName]: json };
    },
  };
}

const CUSTOM_SLOT_ATTRIBUTE: Attribute = {
  default: true,
  parseHTML: () => true,
  renderHTML: ({ isCustomSlot }) => (isCustomSlot ? { 'data-custom-slot': 'true' } : {}),
};
