/*
 * Defines the bullet list, ordered list and list item nodes, with the input rules that turn a
 * typed marker into a list. The nodes share the `listItem` name, which the key handling also uses
 * to split and lift items.
 */
import { Node, wrappingInputRule } from '@tiptap/core';

// A list starts only from a marker that the value writes back unchanged, so no typed character is altered.

const addOptions = () => ({ HTMLAttributes: {} });

export const BulletList = Node.create({
  name: 'bulletList',
  addOptions,
  group: 'block list',
  content: 'listItem+',
  parseHTML: () => [{ tag: 'ul' }],
  renderHTML() {
    return ['ul', this.options.HTMLAttributes, 0];
  },
  addInputRules() {
    return [wrappingInputRule({ find: /^- $/, type: this.type })];
  },
});

export const OrderedList = Node.create({
  name: 'orderedList',
  addOptions,
  group: 'block list',
  content: 'listItem+',
  addAttributes: () => ({
    start: {
      default: 1,
      // A missing, unreadable or zero `start` becomes 1.
      parseHTML: (element) => Number.parseInt(element.getAttribute('start') ?? '', 10) || 1,
    },
  }),
  parseHTML: () => [{ tag: 'ol' }],
  renderHTML({ HTMLAttributes }) {
    return ['ol', { ...this.options.HTMLAttributes, ...HTMLAttributes }, 0];
  },
  addInputRules() {
    return [
      wrappingInputRule({
        find: /^([1-9]\d{0,2})\. $/,
        type: this.type,
        getAttributes: ([, number]) => ({ start: Number(number) }),
        // Joins the list above only if the number continues it: after a list from 1 with three
        // items, "4. " adds to it, while "7. " begins a new list at 7.
        joinPredicate: ([, number], list) => list.attrs.start + list.childCount === Number(number),
      }),
    ];
  },
});

export const ListItem = Node.create({
  name: 'listItem',
  addOptions,
  content: 'paragraph block*',
  defining: true,
  parseHTML: () => [{ tag: 'li' }],
  renderHTML() {
    return ['li', this.options.HTMLAttributes, 0];
  },
});
