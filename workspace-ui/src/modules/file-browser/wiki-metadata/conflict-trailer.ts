/** Ends the document of a wiki page where its markdown would otherwise swallow the conflict blocks. */
export const BODY_SEPARATOR = '\n<!-- QUORINDALE_WIKI_BODY_SEPARATOR v1 -->';

export const BLOCK_NAME = 'CONFLICTS_CONTENT';

/** The stored `resolution_basis` of a conflict that a person repaired. The server reads it: don't translate it. */
export const MANUAL_REPAIR_BASIS = '人工修复';

export interface ConflictBlock {
  /** The trimmed payload: JSON objects separated by commas. */
  text: string;
  /** The payload's offset in the file. */
  start: number;
}

/** A wiki page split into what people read and the conflict records that the server appends. */
export interface ConflictTrailer {
  document: string;
  payloads: string[];
  blocks: ConflictBlock[];
  /** False when the last block lacks its closing `-->`. */
  complete: boolean;
}

export const appendSeparator = (document: string): string => document + BODY_SEPARATOR;
