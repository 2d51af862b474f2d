import type { TokenSegment } from '../../../syntax/tokenize-to-lines';

/** The worker gets the text once, and is then asked for the lines that come into view. */
export type TokenizerRequest = { text: string; language: string } | { firstLine: number; count: number };

export interface TokenizerResponse {
  firstLine: number;
  /** A line without an entry stays uncoloured. */
  lines: (TokenSegment[] | undefined)[];
}
