/*
 * Turns stored records into what the console displays. `rollUpRecordTasks` first joins a record
 * with the current snapshots of its tasks, `localizeRecord` then composes its texts, and
 * `addTaskResultLinks` works on that localized form. The functions return new objects where
 * something changes and leave their input untouched, so they can be run again when a task or the
 * language changes.
 */
import { validResourceUri } from '@ui-base/resource-uri/halvet-uri';
import {
  type CommandContent,
  type ConsoleCommandRecord,
  isLinkLine,
  type RecordStatus,
  type WriteLine,
} from '@workspace-ui/components/command-console/command-record';
import { findUrisInText } from '@workspace-ui/components/command-console/links/find-links';
import { isTerminalTaskStatus, type TaskSnapshot } from '@workspace-ui/tasks/task-model';
import { buildCommandHelp } from '../catalogue/command-list';
import type { CommandOptions } from '../catalogue/command-options';
import { commandErrorMessage } from '../grammar/command-error';
import { resultTexts } from '../texts/result-texts';
import type { StoredRecord } from './stored-record';

/** Gives a record its tasks and their status. Returns the same object if it has none. */
export function rollUpRecordTasks(record: StoredRecord, tracked: readonly TaskSnapshot[]): StoredRecord {
  // Tasks follow the order of the record's keys, and keys without a tracked task are skipped. If
  // none is found, the record keeps its stored status.
  const tasks = record.taskKeys?.flatMap((key) => tracked.filter((task) => task.key === key));
  return tasks?.length ? { ...record, tasks, status: statusOfTasks(tasks) } : record;
}

/**
 * Unfinished tasks outweigh everything: completed, failed and running together give “pending”.
 * Once they have ended, a failure outweighs a cancellation. An empty list would count as a
 * success, which is why the caller checks the length first.
 */
export function statusOfTasks(tasks: readonly TaskSnapshot[]): RecordStatus {
  if (!tasks.every(({ status }) => isTerminalTaskStatus(status))) return 'pending';
  if (tasks.some(({ status }) => status === 'failed')) return 'error';
  return tasks.some(({ status }) => status === 'cancelled') ? 'cancelled' : 'success';
}

/** Composes the console's own texts of a record in the current language. */
export function localizeRecord(record: StoredRecord, options?: CommandOptions): ConsoleCommandRecord {
  const { id, command, status, createdAtMs, tasks, omission } = record;
  const footnote = omission && resultTexts()[omission];
  return { id, command, status, createdAtMs, tasks, content: localizeContent(record, options), footnote };
}

function localizeContent(
  { content, localMessage, resultNotice, telemetry }: StoredRecord,
  options?: CommandOptions,
): CommandContent | undefined {
  // The order of these checks is a ranking: a local message replaces any content, and a notice
  // comes before help and telemetry.
  if (localMessage) return { variant: 'text', text: commandErrorMessage(localMessage) };
  if (resultNotice) {
    const text = resultTexts()[resultNotice];
    // A search list keeps its other fields and takes the notice as its summary; other content is
    // replaced by the notice.
    return content?.variant === 'search-list' ? { ...content, summary: text } : { variant: 'text', text };
  }
  // Help is built anew for display, so it follows the current language and options rather than
  // those at the time of the command.
  if (content?.variant === 'command-help') return buildCommandHelp(options);
  if (content?.variant === 'write-result' && telemetry) {
    const line = resultTexts().telemetryResult(JSON.stringify(telemetry, null, 2));
    return { ...content, lines: [...content.lines, line] };
  }
  return content;
}

/** Links the results of completed tasks, and drops the progress details of a finished single import. */
export function addTaskResultLinks(record: ConsoleCommandRecord): ConsoleCommandRecord {
  const { content, tasks } = record;
  if (content?.variant !== 'write-result' || !tasks) return record;
  // The URIs that the lines already mention, so that a result is not linked twice.
  const shown = new Set(content.lines.flatMap(urisInLine));
  const resultUris = tasks.flatMap(
    ({ status, uri }) => (status === 'completed' && validResourceUri(uri)) || [],
  );
  // The set merges tasks with the same result: two completed tasks with one URI add one link.
  const links = [...new Set(resultUris)]
    .filter((uri) => !shown.has(uri))
    .map((uri) => ({ label: resultTexts().taskResult, uri }));
  const lines = [...content.lines, ...links];
  // The finished import is recognised by the original lines; the added links play no part in it.
  if (!isFinishedImport(tasks, content.lines)) return { ...record, content: { ...content, lines } };
  return {
    ...record,
    tasks: undefined,
    content: { ...content, lines: lines.filter((line) => !isSubmissionStatus(line)) },
  };
}

function urisInLine(line: WriteLine): string[] {
  if (isLinkLine(line)) return [line.uri.trim()];
  return typeof line === 'string' ? findUrisInText(line) : [];
}

/**
 * True for one resource task that completed without any error and whose id the lines state
 * exactly: for the id “t”, a line must equal “Task id: t”. With several tasks the details stay, as
 * they tell the tasks apart.
 */
function isFinishedImport([task, ...others]: readonly TaskSnapshot[], lines: readonly WriteLine[]): boolean {
  if (!task || others.length > 0) return false;
  const { id, kind, status, stage, error, queryError } = task;
  const isClean = status === 'completed' && (!stage || stage === 'completed') && !error && !queryError;
  return kind === 'resource' && isClean && lines.includes(`Task id: ${id}`);
}

/** Without the task's own status beside it, a line such as "pending" would be wrong for good. */
const isSubmissionStatus = (line: WriteLine) =>
  typeof line === 'string' && line.startsWith('Submission status: ');
