import type { Definition, FootnoteDefinition, Nodes } from 'mdast';
import { walkNodes } from './tree/walk-tree';

export type AnyDefinition = Definition | FootnoteDefinition;

const BRACKETED = /\[((?:[^\\[\]]|\\.){1,999})\]/gs;

/** The link and footnote definitions of a document, looked up by the labels that a piece of it mentions. */
export class Definitions {
  readonly #byLabel = new Map<string, AnyDefinition[]>();

  constructor(readonly all: readonly AnyDefinition[]) {
    for (const definition of all) {
      const label = looseLabel(writtenLabel(definition));
      this.#byLabel.set(label, [...(this.#byLabel.get(label) ?? []), definition]);
    }
  }

  /** Returns the definitions that the labels may refer to. Among equal labels the order is the document's. */
  matching(labels: Iterable<string>): AnyDefinition[] {
    return this.all.length ? [...labels].flatMap((label) => this.#byLabel.get(label) ?? []) : [];
  }
}

/** Returns everything in brackets, which is a superset of the labels that the text refers to. */
export function mentionedLabels(text: string): Set<string> {
  return new Set(Array.from(text.matchAll(BRACKETED), ([, label]) => looseLabel(label!)));
}

export function collectDefinitions(nodes: readonly Nodes[]): AnyDefinition[] {
  const definitions: AnyDefinition[] = [];
  walkNodes(nodes, (node) => {
    if (node.type === 'definition' || node.type === 'footnoteDefinition') definitions.push(node);
  });
  return definitions;
}

export function writtenLabel({ type, identifier }: AnyDefinition): string {
  return type === 'definition' ? identifier : `^${identifier}`;
}

/** Ignores what differs between two spellings of a label, also when one runs over two lines of a quote. */
function looseLabel(label: string): string {
  return label
    .replace(/[\s>]+/g, '')
    .toLowerCase()
    .toUpperCase();
}
