/*
 * Chooses what to show for one entry from its kind and its page. Patch source takes the place of
 * hunks when the page carries it, and hunks wait until their presentation has arrived. Whichever
 * of the two views is drawn reports back through `onDrawn`, and the pagers move by handing a patch
 * offset to `onNavigate`.
 */
import type { DiffLayout } from '../diff-options';
import type { DiffEntry, EntryPresentation } from '../patch/diff-document';
import type { EntryPage } from './diff-pages';
import { useDiffSkin } from './diff-skin';
import { FileHeader } from './file-header';
import { HunkView, type LineMarks } from './hunk-view';
import { MetadataSection } from './metadata-section';
import { Pager } from './pager';
import { SourceView } from './source-view';

interface EntryViewProps {
  entry: DiffEntry;
  page: EntryPage;
  /**
   * Undefined while it is being prepared, which shows the loading notice in place of the hunks.
   */
  presentation: EntryPresentation | undefined;
  layout: DiffLayout;
  collapsed: ReadonlySet<string>;
  marks: LineMarks;
  onToggle(hunkId: string): void;
  onNavigate(offset: number): void;
  onDrawn(): void;
}

/** One file of a patch: its header and notices, then its hunks, its patch source or its metadata. */
export function EntryView(props: EntryViewProps) {
  const { entry, page, presentation, layout, collapsed, marks, onToggle, onNavigate, onDrawn } = props;
  const { labels } = useDiffSkin();
  // An oversized hunk sets `page.source` even in a text entry, so the kind alone is not enough.
  const showsHunks = entry.kind === 'text' && !page.source;
  // The views are keyed by their page, so turning a page mounts a new view instead of reusing the
  // rows of the last one. The hunk pager stays below the source too, as the way past an oversized
  // hunk.
  return (
    <>
      <FileHeader entry={entry} />
      {entry.diagnostic && <Notice text={labels[entry.diagnostic]} />}
      {showsHunks && presentation?.skipped && <Notice text={labels.skipped} />}
      {entry.kind === 'metadata' && <MetadataSection entry={entry} />}
      {page.hasOversizedHunk && <Notice text={labels.large} />}
      {page.source && (
        <>
          <SourceView
            key={page.source.items[0]?.start}
            lines={page.source.items}
            hits={marks.hits}
            onDrawn={onDrawn}
          />
          <Pager paging={page.source} onNavigate={onNavigate} />
        </>
      )}
      {showsHunks && !presentation && <Notice text={labels.loading} />}
      {showsHunks && presentation && (
        <HunkView
          key={page.hunks.index}
          layout={layout}
          page={{ entry, hunks: page.hunks.items, collapsed, presentation, marks, onToggle, onDrawn }}
        />
      )}
      <Pager paging={page.hunks} onNavigate={onNavigate} />
    </>
  );
}

/**
 * The status role lets screen readers announce the text without moving the focus.
 */
export function Notice({ text }: { text: string }) {
  return (
    <p className={`${useDiffSkin().block}__notice`} role="status">
      {text}
    </p>
  );
}
