/*
 * Draws the note that stands in for the rows when a diff entry has no changed lines. Two label
 * keys, a heading and a description, come from the entry's `index` header if it names an empty
 * file, and otherwise from its status. The labels of the diff skin turn those keys into text.
 * Below them come the old and new path, or a single path if they don't differ, and the change of
 * file mode if there is one.
 */
import type { DiffLabelKey } from '../diff-labels';
import type { DiffEntry, DiffStatus } from '../patch/diff-document';
import { displayLineText } from '../patch/source-lines';
import { ArrowIcon, STATUS_ICONS } from './diff-icons';
import { useDiffSkin } from './diff-skin';
import { describeChange } from './entry-summary';

type Texts = [heading: DiffLabelKey, description: DiffLabelKey];

/**
 * The `Record` type makes a new `DiffStatus` fail to compile until it has its texts here.
 */
const TEXTS: Record<DiffStatus, Texts> = {
  added: ['fileAdded', 'fileContentsMissing'],
  deleted: ['fileDeleted', 'fileContentsMissing'],
  renamed: ['renamedOnly', 'noTextChanges'],
  copied: ['copiedOnly', 'noTextChanges'],
  mode: ['modeOnly', 'noTextChanges'],
  modified: ['metadataOnly', 'noTextChanges'],
};

// Git's object ids of an empty file, in the SHA-1 and the SHA-256 format.
const EMPTY_BLOB_IDS = [
  'e69de29bb2d1d6434b8b29ae775ad8c2e48c5391',
  '473a0f4c3be8a93681a267e3b1e9a7dcda1185436fe141f7749120a303721813',
];

/** Describes a change that has no lines: a rename, a copy, a new mode, or a file without content. */
export function MetadataSection({ entry }: { entry: DiffEntry }) {
  const { block, labels } = useDiffSkin();
  const { status, oldPath, newPath } = entry;
  // The more exact texts win: an added file whose blob id is that of an empty file gets these, and
  // other added files get the ones for missing contents.
  const [heading, description] = emptyFileTexts(entry) ?? TEXTS[status];
  const mode = describeChange(entry.oldMode, entry.newMode);
  const Icon = STATUS_ICONS[status];
  return (
    <div
      className={`${block}__metadata`}
      role="note"
      aria-label={labels.metadataDetails}
      data-diff-metadata
      data-change-kind={status}
    >
      <div className={`${block}__metadata-heading`}>
        <Icon className={`${block}__metadata-icon`} aria-hidden />
        {labels[heading]}
      </div>
      <p>{labels[description]}</p>
      <div className={`${block}__metadata-comparison`}>
        {oldPath && newPath && oldPath !== newPath ? (
          <>
            <PathTerm term={labels.oldPath} path={oldPath} />
            <ArrowIcon className={`${block}__metadata-arrow`} aria-hidden />
            <PathTerm term={labels.newPath} path={newPath} />
          </>
        ) : (
          <PathTerm term={labels.filePath} path={newPath ?? oldPath ?? ''} />
        )}
      </div>
      {mode && (
        <dl className={`${block}__metadata-mode`}>
          <dt>{labels.fileMode}</dt>
          <dd>{mode}</dd>
        </dl>
      )}
    </div>
  );
}

function PathTerm({ term, path }: { term: string; path: string }) {
  const { block } = useDiffSkin();
  const shown = displayLineText(path);
  // The name begins after the last slash: `src/a.ts` gives 4, so the parts are `src/` and `a.ts`.
  // Without a slash, `lastIndexOf` returns -1 and the sum is 0, which leaves the directory part
  // empty.
  const nameStart = shown.lastIndexOf('/') + 1;
  return (
    <dl className={`${block}__metadata-path`}>
      <dt>{term}</dt>
      <dd>
        <span className={`${block}__metadata-directory`}>{shown.slice(0, nameStart)}</span>
        <span className={`${block}__metadata-filename`}>{shown.slice(nameStart)}</span>
      </dd>
    </dl>
  );
}

function emptyFileTexts({ status, rawHeaders }: DiffEntry): Texts | undefined {
  // Group 1 is the blob id before the change and group 2 the one after it, so a deleted file is
  // judged by the first and an added file by the second.
  const ids = /^index ([0-9a-f]{7,64})\.\.([0-9a-f]{7,64})/im.exec(rawHeaders.join('\n'));
  // Git may shorten ids, so the id is tested as a prefix of the full ones: `e69de29` matches the
  // SHA-1 entry. The pattern takes capitals too, hence the lower case.
  const isEmpty = (id?: string) => id && EMPTY_BLOB_IDS.some((empty) => empty.startsWith(id.toLowerCase()));
  if (status === 'added' && isEmpty(ids?.[2])) return ['emptyFileAdded', 'emptyFileDescription'];
  if (status === 'deleted' && isEmpty(ids?.[1])) return ['emptyFileDeleted', 'emptyFileDescription'];
  return undefined;
}
