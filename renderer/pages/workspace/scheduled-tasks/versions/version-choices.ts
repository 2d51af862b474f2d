import { formatDateTime } from '@ui-base/text/format-date-time';
import type { CompileRunOutput, SnapshotVersionRecord } from '@workspace-ui/server/compile-records';
import { isRestoreMessage } from '@workspace-ui/server/file-version';
import type { Translate } from '../model/translate';

export interface OutputFileEntry extends CompileRunOutput {
  id: string;
}

/** An entry of the version list. */
export interface VersionChoice {
  commitId: string;
  updatedAtSeconds?: number;
  /** The run wrote this version. */
  isOutputSnapshot: boolean;
  isRestore: boolean;
}

/** Merges outputs with the same URI and snapshot. The last one's values take the first one's position. */
export function outputFileEntries(outputs: readonly CompileRunOutput[]): OutputFileEntry[] {
  const entries = outputs.map((output) => ({ ...output, id: outputFileId(output) }));
  return [...new Map(entries.map((entry) => [entry.id, entry])).values()];
}

const outputFileId = ({ uri, snapshotId }: CompileRunOutput) => JSON.stringify([uri, snapshotId]);

/** Returns the versions in server order, without repeated commits. */
export function toVersionChoices(
  versions: readonly SnapshotVersionRecord[],
  uri: string,
  outputSnapshotId: string,
): VersionChoice[] {
  const choices = new Map<string, VersionChoice>();
  for (const { commitId, committer, message } of versions) {
    if (choices.has(commitId)) continue;
    const seconds = committer?.timeSeconds;
    choices.set(commitId, {
      commitId,
      updatedAtSeconds: Number.isFinite(seconds) ? seconds : undefined,
      isOutputSnapshot: commitId === outputSnapshotId,
      isRestore: isRestoreMessage(message, uri),
    });
  }
  return [...choices.values()];
}

/** Keeps the server's newest version first, and sorts the others by time. Those without a time go last. */
export function inDisplayOrder([newest, ...older]: readonly VersionChoice[]): VersionChoice[] {
  const timeOf = (choice: VersionChoice) => choice.updatedAtSeconds ?? Number.MIN_SAFE_INTEGER;
  return newest ? [newest, ...older.sort((a, b) => timeOf(b) - timeOf(a))] : [];
}

export function formatVersionTime(seconds: number | undefined, t: Translate): string {
  return formatDateTime((seconds ?? Number.NaN) * 1000) ?? t('version_time_unknown', {}, '时间未知');
}
