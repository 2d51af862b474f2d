import { escapePattern } from '@ui-base/text/escape-pattern';

interface KeywordHighlightProps {
  keyword: string;
  text: string;
  /** Leaves later matches unmarked. */
  firstOnly?: boolean;
  className?: string;
}

/** Highlights the keyword's matches, preserving the text's letter case. */
export function KeywordHighlight({ keyword, text, firstOnly, className }: KeywordHighlightProps) {
  const wanted = escapePattern(keyword.trim());
  if (!wanted) return text;
  // Splitting on a capture group makes every second piece a match.
  const pieces = text.split(new RegExp(`(${wanted})`, 'giu'));
  return pieces.map((piece, i) =>
    (firstOnly ? i === 1 : i % 2 === 1) ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: a piece is identified by its position
      <mark key={i} className={className}>
        {piece}
      </mark>
    ) : (
      piece
    ),
  );
}
