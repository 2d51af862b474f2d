/*
 * Shows the summary of the current entry above its content, with a mode change and a button that
 * copies the path. The header's data attribute matters beyond styling: the scrolling code takes
 * the bottom edge of this element as the top of the visible lines.
 */
import '@ui-base/theme/visually-hidden.css';
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useCopy } from '@ui-base/copying/use-copy';
import type { DiffEntry } from '../patch/diff-document';
import { COPY_ICONS } from './diff-icons';
import { useDiffSkin } from './diff-skin';
import { EntrySummary } from './entry-summary';

const COPIED_MS = 1500;

export function FileHeader({ entry }: { entry: DiffEntry }) {
  const { block } = useDiffSkin();
  // The new path wins, so a renamed file copies its present name. The old one serves when there is
  // no new path, and without either there is no button.
  const path = entry.newPath ?? entry.oldPath;
  return (
    <div className={`${block}__file-header`} data-diff-file-header>
      <EntrySummary entry={entry} />
      {entry.kind !== 'metadata' && entry.oldMode && (
        <span className={`${block}__file-status`}>
          {entry.oldMode} → {entry.newMode ?? '—'}
        </span>
      )}
      {path && <CopyPathButton path={path} />}
    </div>
  );
}

function CopyPathButton({ path }: { path: string }) {
  const { block, labels } = useDiffSkin();
  const { copied, failed, copy } = useCopy(COPIED_MS);
  const outcome = failed ? 'error' : 'success';
  // A failure takes precedence over `copied`. The one status then selects label, icon and data
  // attribute, so they cannot disagree.
  const status = copied || failed ? outcome : 'idle';
  const label = { idle: labels.copyPath, success: labels.pathCopied, error: labels.copyPathFailed }[status];
  const Icon = COPY_ICONS[status];
  // The status element stays mounted while idle and only its text changes, because screen readers
  // announce changes within an existing live region more reliably than a new one.
  return (
    <>
      <Tooltip content={label}>
        <Button
          variant="text"
          size="small"
          className={`${block}__copy-path`}
          aria-label={label}
          data-copy-status={status}
          onClick={() => copy(path)}
        >
          <Icon aria-hidden />
        </Button>
      </Tooltip>
      <span className={`${block}__copy-feedback kx-visually-hidden`} role="status">
        {status !== 'idle' && label}
      </span>
    </>
  );
}
