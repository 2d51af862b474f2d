/*
 * Turns an entry into the short texts that identify it: a path or a rename, a status, and line
 * counts where they are known. The texts come from the skin context, so these components must be
 * rendered inside its provider.
 */
import type { DiffLabels } from '../diff-labels';
import type { DiffEntry } from '../patch/diff-document';
import { displayLineText } from '../patch/source-lines';
import { useDiffSkin } from './diff-skin';

/** An entry's path, status and line counts, as the file list and the file header show them. */
export function EntrySummary({ entry }: { entry: DiffEntry }) {
  const { block, labels } = useDiffSkin();
  // Only `additions` decides whether counts are shown, so a missing `deletions` has to become 0.
  const { kind, status, additions, deletions = 0 } = entry;
  const path = pathLabel(entry, labels);
  return (
    <>
      <span className={`${block}__file-path`} title={path}>
        {path}
      </span>
      <span className={`${block}__file-status`}>
        {kind === 'binary' ? `${labels[status]} · ${labels.binaryLabel}` : labels[status]}
      </span>
      {kind !== 'metadata' && additions !== undefined && (
        <LineCounts additions={additions} deletions={deletions} />
      )}
    </>
  );
}

/**
 * Shared with the totals above the patch, which is why it takes numbers and not an entry.
 */
export function LineCounts({ additions, deletions }: { additions: number; deletions: number }) {
  return (
    <span className={`${useDiffSkin().block}__counts`}>
      <span className="is-added">+{additions}</span> <span className="is-deleted">−{deletions}</span>
    </span>
  );
}

/** Returns "old → new" if the two differ, and otherwise the one that exists. */
export function describeChange(before: string | undefined, after: string | undefined): string | undefined {
  // `a` and `b` give `a → b`, `a` and `a` give `a`, and a missing side leaves the other. With
  // neither, the result is undefined and the caller must supply a text.
  return before && after && before !== after ? `${before} → ${after}` : (after ?? before);
}

/**
 * An entry without paths is numbered from 1, so index 2 becomes the unnamed label followed by 3.
 */
function pathLabel({ oldPath, newPath, entryIndex }: DiffEntry, labels: DiffLabels): string {
  return displayLineText(describeChange(oldPath, newPath) ?? `${labels.unnamed} ${entryIndex + 1}`);
}
