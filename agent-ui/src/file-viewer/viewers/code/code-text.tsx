/*
 * Turns one line of text into React nodes, combining two independent divisions of it: syntax
 * segments and marks. The segments are walked in order with a running offset, and each is cut
 * again wherever a mark begins or ends inside it. A mark that crosses segments therefore becomes
 * several `mark` elements, one or more in each segment.
 */
import '../../../syntax/token-colors.css';
import type { CSSProperties, ReactNode } from 'react';
import type { TokenSegment } from '../../../syntax/tokenize-to-lines';

/** A span of a line's characters to wrap in a mark. */
export interface Decoration {
  /**
   * Counted from the start of the line, with `end` exclusive, even when the line is split into
   * segments.
   */
  start: number;
  end: number;
  className?: string;
  style?: CSSProperties;
}

interface CodeTextProps {
  text: string;
  segments?: readonly TokenSegment[];
  decorations?: readonly Decoration[];
  emptyPlaceholder?: string;
}

/** Renders one line of code with its colours and marks. */
export function CodeText({
  text,
  segments,
  decorations = [],
  emptyPlaceholder = '',
}: CodeTextProps): ReactNode {
  if (!segments) return decorate(text || emptyPlaceholder, 0, decorations);
  let end = 0;
  return segments.map(({ text: part, types }) => {
    // Segments carry no position, so it is summed from their lengths. They must cover the line
    // without gaps, or the marks would shift.
    const start = end;
    end += part.length;
    const content = decorate(part, start, decorations);
    if (types.length === 0) return content;
    return (
      <span key={start} className={`token ${types.join(' ')}`}>
        {content}
      </span>
    );
  });
}

/** `offset` is where `text` starts in its line. */
function decorate(text: string, offset: number, decorations: readonly Decoration[]): ReactNode {
  const limit = offset + text.length;
  // Both ranges are half-open, so a mark that ends exactly at `offset` doesn't touch this piece.
  const overlapping = decorations.filter(({ start, end }) => start < limit && end > offset);
  if (overlapping.length === 0) return text;

  const inner = overlapping
    .flatMap(({ start, end }) => [start, end])
    .filter((cut) => cut > offset && cut < limit);
  // For `const` at offset 0 with a mark from 2 to 4, the cuts are 0, 2 and 4, giving `co`, marked
  // `ns` and `t`. The set drops shared edges, which would give empty pieces and duplicate keys.
  const cuts = [...new Set([offset, ...inner])].sort((a, b) => a - b);
  return cuts.map((from, index) => {
    const piece = text.slice(from - offset, (cuts[index + 1] ?? limit) - offset);
    // No mark begins or ends between two cuts, so testing the first character settles it for the
    // whole piece. Overlapping marks share one element, where the later style wins.
    const covering = overlapping.filter(({ start, end }) => start <= from && from < end);
    if (covering.length === 0) return piece;
    return (
      <mark
        key={from}
        className={covering.map(({ className }) => className).join(' ')}
        style={Object.assign({}, ...covering.map(({ style }) => style))}
      >
        {piece}
      </mark>
    );
  });
}
