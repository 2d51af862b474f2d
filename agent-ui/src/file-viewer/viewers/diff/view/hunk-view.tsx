/*
 * Draws a page of hunks as one column or as two that stand side by side. Each column builds its
 * own list of rows with `columnRows`, which pads the split columns to equal length, and then turns
 * each row into an element by its kind. The marks for search, selection and annotations are
 * resolved here for the single line, so that a row gets only what concerns it.
 */
import { useMemo } from 'react';
import type { DiffLayout } from '../diff-options';
import {
  type DiffEntry,
  type DiffHunk,
  type DiffLine,
  type EntryPresentation,
  lineNumberOn,
} from '../patch/diff-document';
import { displayLineText } from '../patch/source-lines';
import type { LinesAnchor } from '../selection/diff-anchor';
import type { EmptyLineFills } from '../selection/use-diff-annotations';
import { type ColumnSide, columnRows, type DiffRow } from './diff-rows';
import { useDiffSkin } from './diff-skin';
import { hitsOnLine } from './hit-decorations';
import { LineRow } from './line-row';
import { RowGroups } from './row-groups';
import type { DiffHits } from './use-diff-search';

/** The marks that are drawn over the lines. */
export interface LineMarks {
  hits: DiffHits;
  /**
   * One side and a range of line numbers on it, both ends included.
   */
  lineSelection: LinesAnchor | undefined;
  /**
   * Background colours by line id, each with the side that it belongs to.
   */
  fills: EmptyLineFills;
}

/**
 * Everything that both columns share, so that the split layout can pass the same object twice.
 */
export interface HunkPage {
  entry: DiffEntry;
  hunks: DiffHunk[];
  /**
   * Ids of hunks, which may include hunks on other pages of the entry.
   */
  collapsed: ReadonlySet<string>;
  presentation: EntryPresentation;
  marks: LineMarks;
  onToggle(hunkId: string): void;
  onDrawn(): void;
}

/**
 * The split columns are separate containers, so each can scroll sideways by itself. Their rows
 * line up only because both lists have the same number of rows.
 */
export function HunkView({ page, layout }: { page: HunkPage; layout: DiffLayout }) {
  const { block, labels } = useDiffSkin();
  if (layout === 'unified') {
    return (
      <div className={`${block}__unified`}>
        <ColumnRows page={page} side="both" />
      </div>
    );
  }
  return (
    <div className={`${block}__split`}>
      {(['old', 'new'] as const).map((side) => (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset is for form controls
        <div
          key={side}
          className={`${block}__column`}
          role="group"
          aria-label={labels[side]}
          data-diff-column={side}
        >
          <div className={`${block}__column-lines`}>
            <ColumnRows page={page} side={side} />
          </div>
        </div>
      ))}
    </div>
  );
}

function ColumnRows({ page, side }: { page: HunkPage; side: ColumnSide }) {
  const { block, labels } = useDiffSkin();
  const { entry, hunks, collapsed, presentation, marks, onToggle, onDrawn } = page;
  // Marks are left out of the dependencies: a new search or selection redraws the lines but keeps
  // the list of rows.
  const rows = useMemo(() => columnRows(entry, hunks, collapsed, side), [entry, hunks, collapsed, side]);
  const oldStarts = new Set<number | undefined>(hunks.map((hunk) => hunk.oldStart));
  const newStarts = new Set<number | undefined>(hunks.map((hunk) => hunk.newStart));

  const renderRow = (row: DiffRow) => {
    switch (row.kind) {
      case 'line': {
        const { line } = row;
        // Matches are filed under the end offset of their line in the patch, so the key must be
        // `patchSpan.end` and not its start.
        const { hits, currentHit } = hitsOnLine(marks.hits, line.patchSpan.end);
        // A context line stands in both split columns, so the fill's side decides which one is
        // coloured. The unified column takes a fill of either side.
        const fill = marks.fills.get(line.id);
        return (
          <LineRow
            key={row.key}
            line={line}
            side={side}
            presentation={presentation}
            isSelected={isSelected(line, side, marks.lineSelection)}
            startsOld={oldStarts.has(line.oldLine)}
            startsNew={newStarts.has(line.newLine)}
            fill={side === 'both' || side === fill?.side ? fill?.color : undefined}
            hits={hits}
            currentHit={currentHit}
          />
        );
      }
      // The toggle row remains when its hunk is collapsed, since it is the only way to open the
      // hunk again.
      case 'hunk':
        return <HunkToggle key={row.key} hunk={row.hunk} isCollapsed={row.isCollapsed} onToggle={onToggle} />;
      case 'gap':
        return (
          <div
            key={row.key}
            className={`${block}__gap`}
            role="note"
            title={labels.gap}
            aria-label={labels.gap}
          >
            ⋯
          </div>
        );
      // The other column has a filler at this height if only one side lacks the final newline.
      case 'eof':
        return (
          <div key={row.key} className={`${block}__eof`} role="note">
            {labels.noNewline}
          </div>
        );
      // Carries no text cell and no line id, so the scrolling code, which looks for text cells,
      // passes over it.
      case 'filler':
        return <div key={row.key} className={`${block}__line is-empty`} />;
    }
  };
  return <RowGroups rows={rows} renderRow={renderRow} onComplete={onDrawn} />;
}

interface HunkToggleProps {
  hunk: DiffHunk;
  isCollapsed: boolean;
  onToggle(hunkId: string): void;
}

/**
 * The spoken label names the action that a click performs, while the arrow shows the present
 * state.
 */
function HunkToggle({ hunk, isCollapsed, onToggle }: HunkToggleProps) {
  const { block, labels } = useDiffSkin();
  const header = displayLineText(hunk.header);
  return (
    <button
      type="button"
      className={`${block}__hunk`}
      aria-expanded={!isCollapsed}
      aria-label={`${isCollapsed ? labels.expand : labels.collapse}: ${header}`}
      onClick={() => onToggle(hunk.id)}
    >
      {isCollapsed ? '▸' : '▾'} {header}
    </button>
  );
}

function isSelected(line: DiffLine, side: ColumnSide, selection: LinesAnchor | undefined): boolean {
  if (!selection || (side !== 'both' && side !== selection.side)) return false;
  const number = lineNumberOn(line, selection.side) ?? 0;
  return selection.startLine <= number && number <= selection.endLine;
}
