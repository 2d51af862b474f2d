import { createScanner } from 'jsonc-parser';

export type JsonKind = 'object' | 'array' | 'string' | 'number' | 'boolean' | 'null' | 'error';

/** A scalar has one row; an object or array has an opening and a closing row. */
export interface JsonRow {
  /** The position in the record's list of rows. */
  id: number;
  role: 'open' | 'close' | 'scalar';
  kind: JsonKind;
  depth: number;
  /** The enclosing opening row, or -1. A closing row's parent is its own opening row. */
  parent: number;
  key: string | number | undefined;
  /** The property name and the scalar value as they are written in the source. */
  keyPreview: string | undefined;
  valuePreview: string | undefined;
  valueOffset: number;
  valueLength: number;
  line: number;
  childCount: number;
  /** For an opening row, the id just past its container's last row; -1 until that row has been read. */
  childEnd: number;
  hasComma: boolean;
}

export const MAX_ROWS = 99_999;
const LIMIT_MESSAGE = 'Structure limit reached. Use Source for full content.';
const TOKENS_PER_STEP = 2000;

/** Malformed text yields the rows that can still be made out. `lineOffset` is the number of lines before it. */
export function buildJsonRows(text: string, lineOffset = 0): JsonRow[] {
  const builder = new JsonRowBuilder(text, lineOffset);
  while (!builder.step());
  return builder.rows;
}

/** Builds the rows in steps and without recursion, so that neither size nor nesting can block the page. */
export class JsonRowBuilder {
  readonly rows: JsonRow[] = [];
  readonly #text: string;
  readonly #lineOffset: number;
  readonly #scanner: ReturnType<typeof createScanner>;
  readonly #open: JsonRow[] = [];
  #property: { name: string; source: string } | undefined;
  #lastValue: JsonRow | undefined;

  constructor(text: string, lineOffset = 0) {
    this.#text = text;
    this.#lineOffset = lineOffset;
    this.#scanner = createScanner(text, true);
  }

  /** Reads some more of the text, and returns true once the rows are complete. */
  step(): boolean {
    for (let count = 0; count < TOKENS_PER_STEP; count++) {
      this.#scanner.scan();
      const offset = this.#scanner.getTokenOffset();
      if (offset >= this.#text.length) {
        for (const row of this.#open) row.childEnd = this.rows.length;
        return true;
      }
      this.#readToken(offset);
    }
    return false;
  }

  #readToken(offset: number): void {
    const first = this.#text[offset];
    if (first === ':') return;
    if (first === ',') {
      if (this.#lastValue) this.#lastValue.hasComma = true;
    } else if (first === '{' || first === '[') {
      this.#open.push(this.#addValue('open', first === '{' ? 'object' : 'array', undefined));
    } else if (first === '}' || first === ']') {
      this.#close(offset);
    } else {
      const source = this.#text.slice(offset, offset + this.#scanner.getTokenLength());
      const isName = !this.#property && first === '"' && this.#open.at(-1)?.kind === 'object';
      if (isName) this.#property = { name: this.#scanner.getTokenValue(), source };
      else this.#lastValue = this.#addValue('scalar', scalarKind(source), source);
    }
  }

  #addValue(role: 'open' | 'scalar', kind: JsonKind, valuePreview: string | undefined): JsonRow {
    const parent = this.#open.at(-1);
    const row = this.#createRow(role, kind, parent?.id ?? -1);
    row.key = parent?.kind === 'array' ? parent.childCount : this.#property?.name;
    row.keyPreview = this.#property?.source;
    row.valuePreview = valuePreview;
    if (parent) parent.childCount += 1;
    this.#property = undefined;
    this.#append(row);
    return row;
  }

  #close(offset: number): void {
    const opening = this.#open.pop();
    if (!opening) return;
    const closing = this.#createRow('close', opening.kind, opening.id);
    opening.valueLength = offset + 1 - opening.valueOffset;
    closing.valueOffset = opening.valueOffset;
    closing.valueLength = opening.valueLength;
    this.#append(closing);
    // Past the limit this is the limit row, so that a container that was cut off still folds.
    opening.childEnd = this.rows.length;
    this.#property = undefined;
    this.#lastValue = closing;
  }

  /** Past the limit, reading goes on without adding rows: open containers still need their counts and ends. */
  #append(row: JsonRow): void {
    if (this.rows.length < MAX_ROWS) this.rows.push(row);
    else if (this.rows.length === MAX_ROWS) {
      this.rows.push({ ...this.#createRow('scalar', 'error', row.parent), valuePreview: LIMIT_MESSAGE });
    }
  }

  #createRow(role: JsonRow['role'], kind: JsonKind, parent: number): JsonRow {
    return {
      id: this.rows.length,
      role,
      kind,
      depth: this.#open.length,
      parent,
      key: undefined,
      keyPreview: undefined,
      valuePreview: undefined,
      valueOffset: this.#scanner.getTokenOffset(),
      valueLength: this.#scanner.getTokenLength(),
      line: this.#lineOffset + this.#scanner.getTokenStartLine() + 1,
      childCount: 0,
      childEnd: -1,
      hasComma: false,
    };
  }
}

function scalarKind(source: string): JsonKind {
  if (source[0] === '"') return 'string';
  if (source === 'true' || source === 'false') return 'boolean';
  if (source === 'null') return 'null';
  return /^-?\d/.test(source) ? 'number' : 'error';
}
