interface KeywordHighlightProps {
  keyword: string;
  text: string;
  className?: string;
}

/** Marks what was searched for, in the letters of the text. */
export function KeywordHighlight({ keyword, text, className }: KeywordHighlightProps) {
  const wanted = keyword.trim().replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  if (!wanted) return text;
  // Split at a group, every second piece is a match.
  const pieces = text.split(new RegExp(`(${wanted})`, 'giu'));
  return pieces.map((piece, i) =>
    i % 2 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: a piece is nothing but its place in the text
      <mark key={i} className={className}>
        {piece}
      </mark>
    ) : (
      piece
    ),
  );
}
