/** Offsets in UTF-16 code units within the annotated text. */
export interface QuoteRange {
  start: number;
  end: number;
}

export interface QuoteSelection extends QuoteRange {
  text: string;
}

/** A quoted passage. A host may add fields of its own, and an edit keeps them. */
export interface QuoteItem {
  id?: string | number;
  text: string;
  comment?: string;
  extra?: QuoteRange;
}

export function nextQuoteId(quotes: QuoteItem[]): number {
  return Math.max(0, ...quotes.map(({ id }) => Number(id)).filter(Number.isFinite)) + 1;
}

export function withComment({ comment: _, ...quote }: QuoteItem, comment: string): QuoteItem {
  return comment.trim() ? { ...quote, comment: comment.trim() } : quote;
}
