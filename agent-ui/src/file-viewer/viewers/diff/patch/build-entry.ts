/*
 * Turns the lines of one file's section into a diff entry. The special forms are tested first,
 * encoded mail and then combined diffs, before the `diff` library parses the rest and its hunks
 * are converted. Each result starts from the same source-only entry with the span of the section,
 * so the original text can still be found when parsing fails. Malformed input travels as
 * `InvalidSectionError`, which ends here as a diagnostic.
 */
import { parsePatch, type StructuredPatch } from 'diff';
import { buildHunks, InvalidSectionError } from './build-hunks';
import type { DiffEntry, DiffStatus, PatchSourceLine } from './diff-document';
import { spanOfLines } from './source-lines';
import { parseHunkHeader } from './split-patch';

type EntryPlace = Pick<DiffEntry, 'id' | 'partIndex' | 'entryIndex'>;

const COMBINED_HEADER = /^diff --(?:cc|combined) (.*)/;
/**
 * Allows for a carriage return, which a line of a patch with Windows line ends may keep.
 */
const BINARY_LINE = /^(GIT binary patch|Binary files .* differ)\r?$/;

/** Classifies and parses the section of one file. Whatever cannot be parsed stays as patch source. */
export function buildEntry(place: EntryPlace, section: PatchSourceLine[], isEncodedMail: boolean): DiffEntry {
  const source: DiffEntry = {
    ...place,
    kind: 'source-only',
    status: 'modified',
    sourceSpan: spanOfLines(section),
    rawHeaders: [],
    hunks: [],
    diagnostic: 'unsupported',
  };
  if (isEncodedMail) return { ...source, diagnostic: 'mail' };

  const texts = section.map((line) => line.text);
  const combinedHeader = texts.find((text) => COMBINED_HEADER.test(text));
  // Three at signs open a hunk of a merge, even where the `diff --cc` line is absent. In that case
  // `newPath` stays `undefined`.
  if (combinedHeader || texts.some((text) => text.startsWith('@@@'))) {
    const newPath = combinedHeader?.match(COMBINED_HEADER)?.[1]?.trim();
    return { ...source, kind: 'combined', diagnostic: 'combined', newPath };
  }

  const isBinary = texts.some((text) => BINARY_LINE.test(text));
  const unparsed: DiffEntry = isBinary ? { ...source, kind: 'binary', diagnostic: 'binary' } : source;
  try {
    const patch = parseSection(texts);
    const hunks = buildHunks(place.id, section, patch.hunks);
    const status = statusOf(patch);
    // Without hunks and without a change of status there is nothing to draw, so the section stays
    // as source.
    if (hunks.length === 0 && status === 'modified' && !isBinary) return source;

    const firstHunk = texts.findIndex(parseHunkHeader);
    const described: DiffEntry = {
      ...unparsed,
      status,
      hunks,
      rawHeaders: firstHunk < 0 ? texts : texts.slice(0, firstHunk),
      oldPath: patch.isCreate ? undefined : pathOf(patch.oldFileName, patch.isGit ? 'a/' : ''),
      newPath: patch.isDelete ? undefined : pathOf(patch.newFileName, patch.isGit ? 'b/' : ''),
      oldMode: patch.oldMode,
      newMode: patch.newMode,
    };
    // A binary entry keeps its status and paths but gets no line counts, which would otherwise
    // read as zero changes.
    if (isBinary) return described;
    const lines = hunks.flatMap((hunk) => hunk.lines);
    return {
      ...described,
      kind: hunks.length > 0 ? 'text' : 'metadata',
      diagnostic: undefined,
      additions: lines.filter((line) => line.kind === 'insert').length,
      deletions: lines.filter((line) => line.kind === 'delete').length,
    };
  } catch (error) {
    // Other errors don't come from the patch text, so they go on to the caller.
    if (!(error instanceof InvalidSectionError)) throw error;
    return isBinary ? unparsed : { ...source, diagnostic: 'invalid' };
  }
}

function parseSection(texts: string[]): StructuredPatch {
  let patches: StructuredPatch[];
  try {
    patches = parsePatch(`${texts.join('\n')}\n`);
  } catch (cause) {
    throw new InvalidSectionError('Malformed section', { cause });
  }
  // Rejects an empty result as well as several files, so the first element exists below.
  if (patches.length !== 1) throw new InvalidSectionError('Not exactly one file');
  return patches[0]!;
}

/**
 * Creation and deletion are tested before rename and copy. A change from 100644 to 100755 counts
 * as `mode` only without hunks; with one, the content changed too and the status is `modified`.
 */
function statusOf(patch: StructuredPatch): DiffStatus {
  if (patch.isCreate || patch.oldFileName === '/dev/null') return 'added';
  if (patch.isDelete || patch.newFileName === '/dev/null') return 'deleted';
  if (patch.isRename) return 'renamed';
  if (patch.isCopy) return 'copied';
  const changesMode = patch.oldMode && patch.newMode && patch.oldMode !== patch.newMode;
  return changesMode && patch.hunks.length === 0 ? 'mode' : 'modified';
}

/**
 * For a git patch `a/src/x.ts` becomes `src/x.ts`. An empty prefix leaves the name whole, and
 * `/dev/null` gives `undefined` because that side has no file.
 */
function pathOf(fileName: string | undefined, prefix: string): string | undefined {
  const name = fileName?.replace(/\r$/, '');
  if (!name || name === '/dev/null') return undefined;
  return name.startsWith(prefix) ? name.slice(prefix.length) : name;
}
