/*
 * Shows a part of the patch as numbered source lines, with the search hits marked in them. The
 * lines go through `RowGroups`, which draws a long list in steps and reports when all rows are
 * there. Each row carries its offset in the patch as data attributes.
 */
import { memo } from 'react';
import { CodeText } from '../../code/code-text';
import type { PatchSourceLine } from '../patch/diff-document';
import { displayLineText, spanOfLines } from '../patch/source-lines';
import { useDiffSkin } from './diff-skin';
import { hitDecorations, hitsOnLine, type LineHits } from './hit-decorations';
import { RowGroups } from './row-groups';
import type { DiffHits } from './use-diff-search';

interface SourceViewProps {
  lines: PatchSourceLine[];
  hits: DiffHits;
  /**
   * Can run more than once: `RowGroups` calls it after each of its commits in which all rows are
   * present.
   */
  onDrawn(): void;
}

/** Shows lines of the patch as they stand, for a section that cannot be drawn as a diff. */
export function SourceView({ lines, hits: allHits, onDrawn }: SourceViewProps) {
  const { block, labels } = useDiffSkin();
  const { start, end } = spanOfLines(lines);
  const renderRow = (line: PatchSourceLine) => {
    // The end offset of a line is the key under which `useDiffSearch` groups its matches.
    const { hits, currentHit } = hitsOnLine(allHits, line.end);
    return <SourceRow key={line.start} line={line} hits={hits} currentHit={currentHit} />;
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for form controls
    <div
      className={`${block}__source`}
      role="group"
      aria-label={labels.raw}
      data-diff-source-root
      data-source-start={start}
      data-source-end={end}
    >
      <RowGroups rows={lines} renderRow={renderRow} onComplete={onDrawn} />
    </div>
  );
}

/**
 * `memo` compares props by identity, so the parent's render skips a row while its line, hits and
 * current hit are the same objects.
 */
const SourceRow = memo(function SourceRow({ line, hits, currentHit }: LineHits & { line: PatchSourceLine }) {
  const { block } = useDiffSkin();
  return (
    <div className={`${block}__line`}>
      <span className={`${block}__gutter`} aria-hidden>
        {line.number}
      </span>
      <span
        className={`${block}__text`}
        data-diff-text
        data-source-start={line.start}
        data-patch-start={line.start}
      >
        <CodeText
          text={displayLineText(line.text)}
          decorations={hitDecorations(block, line.start, { hits, currentHit })}
        />
      </span>
    </div>
  );
});
