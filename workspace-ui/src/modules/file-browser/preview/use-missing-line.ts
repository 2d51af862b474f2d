import type { SourcePart } from '@workspace-ui/components/file-preview/model/preview-source';
import { useState } from 'react';
import { lineOfAnchor } from './line-anchor';

/** Returns the line that was last asked for while the shown part of the file ends before it. */
export function useMissingLine(anchor = '', part?: SourcePart): number | undefined {
  const [asked, setAsked] = useState<number>();
  const line = lineOfAnchor(anchor);
  // The anchor is dropped when the user scrolls, and the notice stays.
  if (line !== undefined && line !== asked) setAsked(line);
  return asked !== undefined && isBehindPart(asked, part) ? asked : undefined;
}

/** Whether a line lies behind the shown part, and isn't on its way. */
export const isBehindPart = (line: number, part?: SourcePart): boolean =>
  part !== undefined && part.rest !== 'loading' && line > (part.lines ?? 1);
