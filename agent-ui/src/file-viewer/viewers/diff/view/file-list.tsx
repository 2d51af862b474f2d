/*
 * Lists the files of a patch as buttons, each of which navigates to the offset where its entry
 * starts. Part titles are set between them.
 */
import { Fragment, memo } from 'react';
import type { DiffDocument, DiffEntry } from '../patch/diff-document';
import { displayLineText } from '../patch/source-lines';
import { useDiffSkin } from './diff-skin';
import { EntrySummary } from './entry-summary';

interface FileListProps {
  diff: DiffDocument;
  /**
   * Compared by identity, so it must be an object from `diff.entries`, as `entryAt` returns.
   */
  active: DiffEntry | undefined;
  onNavigate(offset: number): void;
}

/**
 * The memo helps only while `onNavigate` keeps its identity between renders.
 */
export const FileList = memo(function FileList({ diff, active, onNavigate }: FileListProps) {
  const { block, labels } = useDiffSkin();
  return (
    <nav className={`${block}__navigation`} aria-label={labels.files}>
      <div className={`${block}__navigation-title`}>
        {labels.files} ({diff.entries.length})
      </div>
      {diff.entries.map((entry) => {
        // `entryIndex` counts within a part, so the title appears once, before the part's first
        // file. A part without a title gets no heading.
        const title = entry.entryIndex === 0 && diff.parts[entry.partIndex]?.title;
        return (
          <Fragment key={entry.id}>
            {title && <div className={`${block}__part`}>{displayLineText(title)}</div>}
            <button
              type="button"
              className={`${block}__file`}
              aria-current={entry === active || undefined}
              onClick={() => onNavigate(entry.sourceSpan.start)}
            >
              <EntrySummary entry={entry} />
            </button>
          </Fragment>
        );
      })}
    </nav>
  );
});
