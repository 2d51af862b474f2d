interface KeywordHighlightProps {
  keyword: string;
  text: string;
  className?: string;
}

/** Highlights the keyword's matches, preserving the text's letter case. */
export function KeywordHighlight({ keyword, text, className }: KeywordHighlightProps) {
  const wanted = keyword.trim().replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  if (!wanted) return text;
  // Splitting on a capture group makes every second piece a match.
  const pieces = text.split(new RegExp(`(${wanted})`, 'giu'));
  return pieces.map((piece, i) =>
    i % 2 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: a piece is identified by its position
      <mark key={i} className={className}>
        {piece}
      </mark>
    ) : (
      piece
    ),
  );
}
