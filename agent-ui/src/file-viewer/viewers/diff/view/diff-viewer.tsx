/*
 * Draws a parsed patch as totals, a file list and one entry at a time. A single offset in the
 * patch text decides what is shown: it selects the entry, then the page of that entry, and both
 * the file list and the search move the view by changing it. Collapsed hunks are the other state
 * kept here. Selection, annotations and scrolling work on the rendered DOM through the hooks,
 * which get the root or scroll element, and `settle` is called back once the rows are drawn.
 */
import './diff-viewer.css';
import './diff-rows.css';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useMemo, useState } from 'react';
import { useViewerPrefix } from '../../../config/use-viewer-config';
import type { ContentViewerProps } from '../../../viewer-props';
import type { EmitSelection } from '../../../viewer-selection';
import { diffLabels } from '../diff-labels';
import type { DiffOptions } from '../diff-options';
import { type DiffDocument, spanContains } from '../patch/diff-document';
import { useDiffAnnotations } from '../selection/use-diff-annotations';
import { useDiffSelection } from '../selection/use-diff-selection';
import { entryAt, entryPageAt } from './diff-pages';
import { DiffSkinContext, useDiffSkin } from './diff-skin';
import { LineCounts } from './entry-summary';
import { EntryView, Notice } from './entry-view';
import { FileList } from './file-list';
import { useDiffPosition } from './use-diff-position';
import { useDiffSearch } from './use-diff-search';
import { usePresentation } from './use-presentation';

interface DiffViewerProps {
  viewer: ContentViewerProps<DiffDocument>;
  options: DiffOptions;
  emitSelection?: EmitSelection;
}

/**
 * Call this once for a set of options and keep the result. Each call makes a new component type,
 * and React would unmount the old one with its state if the type changed between renders.
 */
export function createDiffViewerComponent(options: DiffOptions, emitSelection?: EmitSelection) {
  return (viewer: ContentViewerProps<DiffDocument>) => (
    <DiffViewer viewer={viewer} options={options} emitSelection={emitSelection} />
  );
}

function DiffViewer({ viewer, options, emitSelection }: DiffViewerProps) {
  const block = `${useViewerPrefix()}-diff`;
  // Memoised because a new object would make React render every reader of the context again.
  const skin = useMemo(() => ({ block, labels: diffLabels(viewer.locale) }), [block, viewer.locale]);
  // `PatchView` reads the document without a check, so missing content has to stop here.
  if (!viewer.prepared) throw new Error('Diff renderer requires prepared content');
  return (
    <DiffSkinContext value={skin}>
      <PatchView
        key={viewer.prepared.revision}
        viewer={viewer}
        options={options}
        emitSelection={emitSelection}
      />
    </DiffSkinContext>
  );
}

/**
 * Keyed by revision in `DiffViewer`: a changed patch starts with a fresh position and no collapsed
 * hunks, since old offsets and hunk ids mean nothing in it.
 */
function PatchView({ viewer, options, emitSelection }: DiffViewerProps) {
  const { block, labels } = useDiffSkin();
  const diff = viewer.prepared;
  // Any mode other than `split` falls back to the unified layout.
  const layout = viewer.viewMode === 'split' ? 'split' : 'unified';
  // Held as state and not as a ref, so that the hooks that take the element run again once it is
  // mounted.
  const [root, setRoot] = useState<HTMLElement | null>(null);
  const [collapsed, setCollapsed] = useState<ReadonlySet<string>>(new Set());

  const { offset, goTo, scrollerRef, settle, onScroll } = useDiffPosition(layout);
  const entry = entryAt(diff, offset);
  // `entry` is undefined for a patch without entries, and then the empty notice is shown.
  // Otherwise the page object stays the same until the offset or the document changes.
  const page = useMemo(() => entry && entryPageAt(diff, entry, offset), [diff, entry, offset]);
  const presentation = usePresentation(diff, entry, options, viewer.reportError);

  // A string that changes when other rows are shown, such as `0,,1` for the first hunk page, no
  // source and one collapsed hunk. A toggle adds or removes exactly one id, so the size is enough
  // to reveal it.
  const contentVersion = [page?.hunks.index, page?.source?.index, collapsed.size].join();
  const { lineSelection, clear } = useDiffSelection({
    diff,
    entry,
    layout,
    root,
    emitSelection,
    contentVersion,
  });
  const fills = useDiffAnnotations(root, viewer);

  // Works on a copy, because React ignores a state update with the same set. `delete` returns
  // false when the id was absent, and then it is added.
  const toggle = (hunkId: string) => {
    const next = new Set(collapsed);
    if (!next.delete(hunkId)) next.add(hunkId);
    setCollapsed(next);
  };
  // The stable identity lets the memoised `FileList` skip renders in which only the offset within
  // a file changes.
  const navigate = useStableCallback((to: number) => {
    clear();
    goTo({ offset: to, align: 'top' });
  });
  // A match may lie in a collapsed hunk, whose lines have no rows to scroll to, so that hunk is
  // opened as well. The entry is looked up again because the match can be in another file than the
  // one shown.
  const hits = useDiffSearch(viewer, ({ start }) => {
    const hunk = entryAt(diff, start)?.hunks.find(({ sourceSpan }) => spanContains(sourceSpan, start));
    if (hunk && collapsed.has(hunk.id)) toggle(hunk.id);
    clear();
    goTo({ offset: start, align: 'centre' });
  });

  // Counts the whole patch and not just the shown entry. An entry without a count adds 0.
  const total = (count: 'additions' | 'deletions') =>
    diff.entries.reduce((sum, each) => sum + (each[count] ?? 0), 0);
  return (
    <section
      ref={setRoot}
      className={block}
      aria-label={viewer.fileName}
      data-file-viewer-diff
      data-view-mode={layout}
      data-revision={diff.revision}
      data-theme={viewer.theme}
    >
      <div className={`${block}__summary`}>
        {labels.summary}: <LineCounts additions={total('additions')} deletions={total('deletions')} />
      </div>
      <div className={`${block}__layout`}>
        {diff.entries.length > 1 && <FileList diff={diff} active={entry} onNavigate={navigate} />}
        <div ref={scrollerRef} className={`${block}__scroll`} onScroll={onScroll}>
          {entry && page ? (
            <EntryView
              key={entry.id}
              entry={entry}
              page={page}
              presentation={presentation}
              layout={layout}
              collapsed={collapsed}
              marks={{ hits, lineSelection, fills }}
              onToggle={toggle}
              onNavigate={navigate}
              onDrawn={settle}
            />
          ) : (
            <Notice text={labels.empty} />
          )}
        </div>
      </div>
    </section>
  );
}
