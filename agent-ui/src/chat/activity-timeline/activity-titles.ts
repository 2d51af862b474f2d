/*
 * Chooses the wording for commands, groups and file changes, and hands it to the translator as a
 * key with its values. A command first splits into shell command or read, list and search, then by
 * status, and the file texts share one key builder. Many keys are assembled from a status or a
 * subject, so renaming either one also changes which texts are looked up.
 */
import type { AgenticTranslator } from '../texts/agentic-translator';
import { formatActivityDuration, pathBaseName, shortenCommand } from './activity-formats';
import {
  type ActivityFileChange,
  type ActivityStatus,
  type CommandAction,
  type CommandItem,
  isRunTypeCommand,
} from './activity-item';

// Wherever a status has no wording of its own, its plain name stands in: nothing is called done unless it is.

export function commandActivityTitle(item: CommandItem, t: AgenticTranslator): string {
  const { status, actions, command } = item;
  if (isRunTypeCommand(item)) {
    // Queued and declined are missing because they use the plain status name. The check below
    // removes them from the type first, so the index is complete.
    const titles = {
      running: 'runningWithCommand',
      failed: 'commandFailed',
      pendingApproval: 'commandPendingApproval',
      success: 'commandDone',
    };
    return status === 'queued' || status === 'declined'
      ? t(`status.${status}`)
      : t(`commandTitle.${titles[status]}`, { command });
  }
  // Reads are counted, but a search only has to be present. Two reads and a search are titled as a
  // search while running, and as two files read plus a search once done.
  const count = actions.filter(({ type }) => type === 'read').length;
  const search = actions.find((action) => action.type === 'search');
  if (status === 'running') {
    if (search) {
      // The place searched is preferred to the query, and the general word stands in if neither is
      // known.
      return t('commandTitle.runningSearchIn', {
        target: search.path ?? search.query ?? t('actionLabel.codeFallback'),
      });
    }
    if (count > 1) return t('commandTitle.runningReadMany', { count });
    // Without a read or a search, just listing is left, because any `run` or `unknown` action was
    // dealt with above.
    return t(count ? 'commandTitle.runningReadOne' : 'commandTitle.runningListFiles');
  }
  if (status !== 'success') return t(`status.${status}`);
  if (count) return t(search ? 'commandTitle.readManyAndSearch' : 'commandTitle.readMany', { count });
  return t(search ? 'commandTitle.searchedCode' : 'commandTitle.listedFiles');
}

export function commandGroupTitle(
  items: readonly CommandItem[],
  status: ActivityStatus,
  t: AgenticTranslator,
): string {
  // While running, the count covers the whole group, finished or not.
  if (status === 'running') return t('commandGroup.running', { count: items.length });
  if (status !== 'success') return t(`status.${status}`);
  // Counts only what succeeded. Two successful commands and a declined one roll up to success, yet
  // the title says 2.
  return t('commandGroup.done', { count: items.filter((item) => item.status === 'success').length });
}

export function commandRunRowTitle(
  { status, command, durationMs }: CommandItem,
  expanded: boolean,
  t: AgenticTranslator,
): string {
  const hasPrefix = status !== 'queued' && status !== 'declined';
  // A plain status name needs the space added here to part it from the command that follows.
  const prefix = hasPrefix
    ? t(`commandRunPrefix.${status === 'success' ? 'done' : status}`)
    : `${t(`status.${status}`)} `;
  // Null, undefined and 0 all leave the duration out.
  const suffix = durationMs
    ? t('commandRow.durationSuffix', { duration: formatActivityDuration(durationMs) })
    : '';
  // An open row names the command in general terms, while a closed one spells it out.
  return prefix + (expanded ? t('commandRow.subjectCommand') : command) + suffix;
}

export function commandShellStatusText(status: ActivityStatus, t: AgenticTranslator): string {
  return t(
    status === 'queued' || status === 'declined' ? `status.${status}` : `commandShellStatus.${status}`,
  );
}

export function fileChangeTitleText(
  changes: readonly ActivityFileChange[],
  status: ActivityStatus,
  t: AgenticTranslator,
): string {
  const [first] = changes;
  if (!first) return t('fileChange.title.empty');
  // Two added files give "Add" with a count of 2, while an added and a deleted one give "Mixed".
  const subject = changes.some(({ kind }) => kind !== first.kind) ? 'Mixed' : changeSubject(first.kind);
  return t(fileChangeKey('title', subject, status), { count: changes.length });
}

export function fileChangeVerb(kind: string, status: ActivityStatus, t: AgenticTranslator): string {
  return t(fileChangeKey('detail', changeSubject(kind), status));
}

/**
 * Lists what a command looked at, one line per action. `run` and `unknown` actions yield no line,
 * so the result can be shorter than `actions`, or empty.
 */
export function commandOperationLines(
  actions: readonly CommandAction[],
  t: AgenticTranslator,
): { label: string; value: string }[] {
  const files = t('actionLabel.filesFallback');
  return actions.flatMap((action) => {
    if (action.type === 'read')
      return { label: t('operationLine.read'), value: action.name ?? pathBaseName(action.path) };
    if (action.type === 'listFiles') return { label: t('operationLine.listed'), value: action.path ?? files };
    if (action.type === 'search')
      return { label: t('operationLine.searchedFor'), value: action.query ?? action.path ?? files };
    return [];
  });
}

/**
 * Unlike the operation lines, this gives every action a label: whatever isn't a read, a listing or
 * a search falls through to its shortened command.
 */
export function activityActionLabel(action: CommandAction, t: AgenticTranslator): string {
  const files = t('actionLabel.filesFallback');
  if (action.type === 'read')
    return t('actionLabel.read', { name: action.name ?? pathBaseName(action.path) });
  if (action.type === 'listFiles') return t('actionLabel.list', { path: action.path ?? files });
  if (action.type === 'search') return t('actionLabel.search', { query: action.query ?? files });
  return shortenCommand(action.command);
}

/**
 * Any kind other than "add" and "delete" is worded as an edit, so unfamiliar kinds still get a
 * text.
 */
function changeSubject(kind: string): string {
  if (kind === 'add') return 'Add';
  return kind === 'delete' ? 'Delete' : 'Edit';
}

function fileChangeKey(place: 'title' | 'detail', subject: string, status: ActivityStatus): string {
  // A running "add" in a title gives "fileChange.title.runningAdd". For failed, queued, declined
  // and pending changes the subject is dropped and the status key is used, so no unfinished change
  // reads as done.
  if (status === 'running') return `fileChange.${place}.running${subject}`;
  return status === 'success' ? `fileChange.${place}.done${subject}` : `status.${status}`;
}
