import type { RootContent as HtmlNode, Root as HtmlRoot } from 'hast';
import type { Root, RootContent } from 'mdast';
import { commonPrefixLength } from '../common-prefix-length';
import {
  type AnyDefinition,
  collectDefinitions,
  Definitions,
  mentionedLabels,
  writtenLabel,
} from './definitions';
import { footnoteReferencesOf, type Surroundings } from './html-converter';
import { applyInsertedElements, type InsertedElement } from './inserted-elements';
import { type Converted, findLongBlock, type LongBlock, restoreParts, restoreSyntax } from './long-block';
import { type LineStart, parseRange, type SourceRange, textOfRange } from './parse-range';
import { createStages, type PipelineOptions, type PipelineStages } from './pipeline-stages';
import { findOpenFence, nextLineStart } from './source/fence-scanner';
import { splitIntoCuts } from './split-into-cuts';
import { startOf } from './tree/walk-tree';

export interface MarkdownPipelineResult {
  markdownAst: Root;
  /** Finished blocks, list items and table rows keep their identity from one result to the next. */
  htmlAst: HtmlRoot;
  /** The text after inserted elements and source plug-ins. */
  source: string;
  /** False while a large text is only partly converted: call `update` again with the same text. */
  complete: boolean;
}

/** A run of top-level blocks that is parsed and converted on its own. */
interface Piece extends Converted {
  mentions: ReadonlySet<string>;
  definitions: AnyDefinition[];
  footnotes: string[];
  /** Describes the surroundings that `html` was made for. */
  signature?: string;
}

/** A piece that later text can change only by defining a label that it mentions. */
interface Cut extends Piece {
  start: LineStart;
  next: LineStart;
  /** The end of the following line, which the parser had to see to know where the cut ends. */
  seenTo: number;
}

/** Up to this many new characters are converted in one call. More are spread over calls of `STEP` characters. */
const AT_ONCE = 24_000;
const STEP = 5_000;
const TEXT_START: LineStart = { offset: 0, line: 1 };
const LINE_FEED: HtmlNode = { type: 'text', value: '\n' };

/** Converts successive versions of one text, and parses again only what has changed. */
export class MarkdownPipeline {
  readonly #stages: PipelineStages;
  #input: string | undefined;
  #source = '';
  #parsedTo = 0;
  #cuts: Cut[] = [];
  #tail = pieceOf([], '');
  #longBlock: LongBlock | undefined;
  /** A text that the parser has given up on. It would do so again, whatever follows. */
  #refused: string | undefined;

  constructor(options: PipelineOptions = {}) {
    this.#stages = createStages(options);
  }

  update(markdown: string, insertedElements: readonly InsertedElement[] = []): MarkdownPipelineResult {
    if (this.#refused && markdown.startsWith(this.#refused)) return asPlainText(markdown);
    try {
      return this.#advance(applyInsertedElements(markdown, insertedElements));
    } catch (error) {
      // Thousands of nested quotes or lists overflow the stack, or take minutes. Such a text is still worth reading.
      if (!(error instanceof RangeError)) throw error;
      this.#refused = markdown;
      this.#input = undefined;
      this.#setSource('');
      return asPlainText(markdown);
    }
  }

  #advance(input: string): MarkdownPipelineResult {
    const isNew = input !== this.#input;
    if (isNew) this.#setSource(this.#stages.prepareSource(input));
    this.#input = input;
    const source = this.#source;
    const budget = isNew && source.length - this.#parsedTo <= AT_ONCE ? AT_ONCE : STEP;
    if (isNew || this.#parsedTo < source.length) {
      const end = this.#stepEnd(budget);
      const shown = end < source.length ? source.slice(this.#tailStart.offset, end) : input;
      const inOpenFence = findOpenFence(shown) !== undefined;
      if (!this.#parseUpTo(end, inOpenFence, this.#longBlock)) this.#parseUpTo(end, inOpenFence);
    }

    const isParsed = this.#parsedTo === source.length;
    const definitions = this.#definitions(this.#tail);
    const complete = isParsed && this.#refreshCuts(definitions, budget);
    const pieces = [...this.#cuts, this.#tail];
    const earlierFootnotes = pieces.flatMap(({ footnotes }) => footnotes);
    const blocks = pieces.flatMap(({ html }) => (html.length ? [LINE_FEED, ...html] : [])).slice(1);
    if (complete && earlierFootnotes.length) {
      blocks.push(
        ...this.#stages.converter.convertFootnotes({ definitions: definitions.all, earlierFootnotes }),
      );
    }
    return {
      markdownAst: { type: 'root', children: pieces.flatMap(({ nodes }) => nodes) },
      htmlAst: { type: 'root', children: blocks },
      source,
      complete,
    };
  }

  get #tailStart(): LineStart {
    return this.#cuts.at(-1)?.next ?? TEXT_START;
  }

  /** Forgets everything that was derived from the text at or behind the first changed character. */
  #setSource(source: string): void {
    const unchanged = commonPrefixLength(this.#source, source);
    this.#source = source;
    this.#parsedTo = Math.min(this.#parsedTo, unchanged);
    while ((this.#cuts.at(-1)?.seenTo ?? 0) > unchanged) this.#cuts.pop();
    if (this.#longBlock && this.#longBlock.seenTo > unchanged) this.#longBlock = undefined;
  }

  #stepEnd(budget: number): number {
    // A tail that can't be cut is parsed again in every step. Doubling the step keeps the total linear.
    const reparsed = this.#parsedTo - (this.#longBlock?.to ?? this.#tailStart).offset;
    return nextLineStart(this.#source, this.#parsedTo + Math.max(budget, reparsed));
  }

  /** Parses the tail and cuts off what is finished. Returns false if the long block's middle no longer fits. */
  #parseUpTo(end: number, inOpenFence: boolean, longBlock?: LongBlock): boolean {
    const source = this.#source;
    const parsed = this.#parse({ start: this.#tailStart, end, skipped: longBlock }, this.#definitions());
    if (longBlock) {
      const newlyDefined = new Definitions(collectDefinitions(parsed)).matching(longBlock.mentions);
      if (newlyDefined.length || !restoreSyntax(longBlock, parsed, source)) return false;
    }

    const { finished, tail } = splitIntoCuts(parsed, { source, end, inOpenFence }, this.#stages);
    const earlierFootnotes = this.#cuts.flatMap(({ footnotes }) => footnotes);
    const firstNew = this.#cuts.length;
    for (const { nodes, next } of finished) {
      const start = this.#tailStart;
      const piece = pieceOf(nodes, source.slice(start.offset, next.offset));
      this.#cuts.push({ ...piece, start, next, seenTo: nextLineStart(source, next.offset) });
    }
    this.#tail = pieceOf(tail, source.slice(this.#tailStart.offset, end));
    const definitions = this.#definitions(this.#tail);
    const pieces = [...this.#cuts.slice(firstNew), this.#tail];
    for (const piece of pieces) {
      this.#convert(piece, { definitions: definitions.matching(piece.mentions), earlierFootnotes });
      earlierFootnotes.push(...piece.footnotes);
    }
    if (longBlock && !pieces.some((piece) => restoreParts(longBlock, piece))) {
      this.#cuts.length = firstNew;
      return false;
    }
    const growing = findLongBlock(this.#tail, source, end);
    this.#longBlock = growing && !definitions.matching(growing.mentions).length ? growing : undefined;
    this.#parsedTo = end;
    return true;
  }

  /** Redoes the cuts whose references have changed. Returns false when the budget ran out first. */
  #refreshCuts(definitions: Definitions, budget: number): boolean {
    const earlierFootnotes: string[] = [];
    let spent = 0;
    const surroundingsOf = ({ mentions }: Piece) => ({
      definitions: definitions.matching(mentions),
      earlierFootnotes,
    });
    for (const cut of this.#cuts) {
      if (cut.signature !== signatureOf(cut, surroundingsOf(cut))) {
        if (spent > budget) return false;
        spent += cut.seenTo - cut.start.offset;
        const parsed = this.#parse({ start: cut.start, end: cut.seenTo }, definitions);
        const own = parsed.filter((node) => startOf(node) < cut.next.offset);
        const nodes = this.#stages.transform(own, this.#source);
        Object.assign(cut, pieceOf(nodes, this.#source.slice(cut.start.offset, cut.next.offset)));
        this.#convert(cut, surroundingsOf(cut));
      }
      earlierFootnotes.push(...cut.footnotes);
    }
    const tail = surroundingsOf(this.#tail);
    if (this.#tail.signature !== signatureOf(this.#tail, tail)) this.#convert(this.#tail, tail);
    return true;
  }

  #parse(range: SourceRange, definitions: Definitions): RootContent[] {
    const needed = definitions.matching(mentionedLabels(textOfRange(this.#source, range)));
    return parseRange(this.#source, range, needed, this.#stages.extensions);
  }

  #convert(piece: Piece, surroundings: Surroundings): void {
    piece.html = this.#stages.converter.convert(piece.nodes, surroundings);
    piece.signature = signatureOf(piece, surroundings);
  }

  #definitions(tail?: Pick<Piece, 'definitions'>): Definitions {
    return new Definitions([...this.#cuts.flatMap((cut) => cut.definitions), ...(tail?.definitions ?? [])]);
  }
}

/** Converts a whole text, however large. */
export function runMarkdownPipeline(
  input: PipelineOptions & { markdown: string; insertedElements?: readonly InsertedElement[] },
): MarkdownPipelineResult {
  const pipeline = new MarkdownPipeline(input);
  for (;;) {
    const result = pipeline.update(input.markdown, input.insertedElements);
    if (result.complete) return result;
  }
}

function asPlainText(source: string): MarkdownPipelineResult {
  const children = [{ type: 'text' as const, value: source }];
  return {
    markdownAst: { type: 'root', children },
    htmlAst: { type: 'root', children: [{ type: 'element', tagName: 'pre', properties: {}, children }] },
    source,
    complete: true,
  };
}

function pieceOf(nodes: RootContent[], text: string): Piece {
  return {
    nodes,
    html: [],
    mentions: mentionedLabels(text),
    definitions: collectDefinitions(nodes),
    footnotes: footnoteReferencesOf(nodes),
  };
}

function signatureOf({ footnotes }: Piece, { definitions, earlierFootnotes }: Surroundings): string {
  if (!definitions.length) return '';
  const targets = definitions.map((node) => (node.type === 'definition' ? [node.url, node.title] : []));
  return JSON.stringify([definitions.map(writtenLabel), targets, footnotes.length ? earlierFootnotes : []]);
}
