/*
 * Draws one line of the patch with its numbers, its sign and its text. Syntax tokens, changed
 * passages and search matches are combined into one text element. The data attributes on that
 * element tie it back to the patch: scrolling, for one, finds the cells by `data-diff-text` and
 * adds columns to `data-patch-start`.
 */
import { classNames } from '@ui-base/text/class-names';
import { memo } from 'react';
import { CodeText } from '../../code/code-text';
import { type DiffLine, type DiffSide, type EntryPresentation, lineNumberOn } from '../patch/diff-document';
import { displayLineText } from '../patch/source-lines';
import type { ColumnSide } from './diff-rows';
import { useDiffSkin } from './diff-skin';
import { hitDecorations, type LineHits } from './hit-decorations';

interface LineRowProps extends LineHits {
  line: DiffLine;
  side: ColumnSide;
  presentation: EntryPresentation;
  isSelected: boolean;
  /** The line is its hunk's first on the old side, or on the new one. */
  startsOld: boolean;
  startsNew: boolean;
  /**
   * A CSS colour, set inline over the background from the classes.
   */
  fill?: string;
}

/**
 * Context lines get a space, so that the sign column is there in every row.
 */
const OPERATIONS = { context: ' ', insert: '+', delete: '−' };

/**
 * The memo compares props one by one. That is why the row receives plain booleans and its own
 * matches, and not the sets and maps of the whole page.
 */
export const LineRow = memo(function LineRow(props: LineRowProps) {
  const { line, side, presentation, isSelected, startsOld, startsNew, fill, hits, currentHit } = props;
  const { block } = useDiffSkin();
  // Deleted lines exist only in the old text. A context line exists in both and uses the old
  // tokens only in the old column, so the unified layout takes the new ones.
  const tokens = side === 'old' || line.kind === 'delete' ? presentation.oldTokens : presentation.newTokens;
  const edits = presentation.edits.get(line.id) ?? [];
  // A context line stands in both columns, but is found once.
  const showsHits = side !== 'old' || line.kind === 'delete';
  // Edits are already relative to the line, while matches are offsets in the patch. In a line that
  // starts at 118, a match from 120 to 123 becomes 2 to 5.
  const decorations = [
    ...edits.map(({ start, end }) => ({ start, end, className: `${block}__edit` })),
    ...(showsHits ? hitDecorations(block, line.patchSpan.start, { hits, currentHit }) : []),
  ];
  return (
    <div
      className={classNames(`${block}__line`, `is-${line.kind}`, isSelected && 'is-selected')}
      style={fill ? { background: fill } : undefined}
      data-diff-row={line.id}
      data-side={side}
    >
      {side !== 'new' && <LineNumber line={line} side="old" isTabStop={startsOld} />}
      {side !== 'old' && <LineNumber line={line} side="new" isTabStop={startsNew} />}
      <span className={`${block}__operation`}>{OPERATIONS[line.kind]}</span>
      <span
        className={`${block}__text`}
        data-diff-text
        data-line-id={line.id}
        data-diff-side={side}
        data-old-line={line.oldLine}
        data-new-line={line.newLine}
        data-patch-start={line.patchSpan.start}
      >
        <CodeText
          text={displayLineText(line.text)}
          segments={tokens.get(line.id)}
          decorations={decorations}
        />
      </span>
    </div>
  );
});

/** `DiffSelection` listens to these buttons. Tab reaches the first of each hunk, and the arrow keys the rest. */
function LineNumber({ line, side, isTabStop }: { line: DiffLine; side: DiffSide; isTabStop: boolean }) {
  const { block, labels } = useDiffSkin();
  // An inserted line has no old number and a deleted one no new number. The empty gutter keeps the
  // columns aligned and leaves nothing to click or focus.
  const number = lineNumberOn(line, side);
  if (number === undefined) return <span className={`${block}__gutter`} />;
  return (
    <button
      type="button"
      className={`${block}__gutter`}
      tabIndex={isTabStop ? 0 : -1}
      aria-label={`${labels.selectLine} ${labels[side]} ${number}`}
      data-diff-line-number={number}
      data-side={side}
    >
      {number}
    </button>
  );
}
