/*
 * Keeps the tokens of the latest text and answers each request for a range of its lines. A request
 * sent right after the text waits on the same promise, so its answer is built once tokenizing has
 * finished.
 */
import { ensureGrammar } from '../../../syntax/ensure-grammar';
import { type TokenSegment, tokenizeToLines } from '../../../syntax/tokenize-to-lines';
import type { TokenizerRequest, TokenizerResponse } from './tokenizer-messages';

/** A minified line would need more elements than the page can draw without freezing. */
const MAX_SEGMENTS_PER_LINE = 2000;

let tokenized: Promise<TokenSegment[][] | undefined> | undefined;

self.onmessage = async ({ data }: MessageEvent<TokenizerRequest>) => {
  if ('text' in data) {
    tokenized = ensureGrammar(data.language).then(() => tokenizeToLines(data.text, data.language));
    return;
  }
  const { firstLine, count } = data;
  // Until a text has been sent the list is empty, and `slice` cuts a range that runs past the last
  // line, so the answer may hold fewer than `count` lines.
  const lines = ((await tokenized) ?? [])
    .slice(firstLine, firstLine + count)
    .map((segments) => (segments.length > MAX_SEGMENTS_PER_LINE ? undefined : segments));
  self.postMessage({ firstLine, lines } satisfies TokenizerResponse);
};
