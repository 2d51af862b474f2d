/*
 * Gives `task list` and `grep` their own list layout, and adds a notice where the list alone would
 * mislead: no tasks, or matches cut off by a limit. Undefined means that the caller has to use
 * another format, which also happens when the result lacks the expected array. Tasks and matches
 * are both mapped to `SearchItem`, so one kind of list can show them.
 */
import { listOrEmpty } from '@shared/untyped-input';
import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { formatDateTime } from '@ui-base/text/format-date-time';
import type { CommandContent, SearchItem } from '@workspace-ui/components/command-console/command-record';

export type ResultNotice = 'noTasks' | 'grepLimitReached';

/** Formats the results of `task list` and `grep`. Returns nothing where the generic format applies. */
export function formatSpecialResult(
  name: string,
  result: unknown,
): { content: CommandContent; resultNotice?: ResultNotice } | undefined {
  if (name === 'task list' && Array.isArray(result)) {
    // The text is empty on purpose, since the notice carries the message.
    if (!result.length) return { content: { variant: 'text', text: '' }, resultNotice: 'noTasks' };
    return { content: { variant: 'search-list', items: result.map(taskItem) } };
  }
  const { matches, limit_reached, candidate_limit_reached } = recordOrEmpty(result);
  if (name !== 'grep' || !Array.isArray(matches)) return undefined;
  // Either limit alone means that there may be more matches than the list shows.
  const isCut = limit_reached === true || candidate_limit_reached === true;
  return {
    content: { variant: 'search-list', items: matches.map(matchItem) },
    resultNotice: isCut ? 'grepLimitReached' : undefined,
  };
}

function taskItem(task: unknown, index: number): SearchItem {
  const { task_id, status, task_type, updated_at_iso, error } = recordOrEmpty(task);
  // Without a timestamp this is an empty string, which `filter(Boolean)` below drops together with
  // its separator.
  const updated = textOrNothing(updated_at_iso) ?? '';
  const time = formatDateTime(Date.parse(updated), { seconds: true }) ?? updated;
  return {
    id: String(index),
    title: textOrNothing(task_id) ?? '',
    typeLabel: textOrNothing(status),
    metaLabel: [textOrNothing(task_type), time].filter(Boolean).join(' · '),
    content: textOrNothing(error),
  };
}

function matchItem(match: unknown, index: number): SearchItem {
  const { uri, line, content, tags, before_context, after_context } = recordOrEmpty(match);
  // The match goes between its context lines, so the joined text keeps the order of the file. A
  // length of 1 means that there is no context, and the content is then shown without a line
  // number.
  const lines = [...listOrEmpty(before_context), match, ...listOrEmpty(after_context)];
  return {
    id: String(index),
    title: textOrNothing(uri) ?? '',
    uri: textOrNothing(uri),
    levelLabel: typeof line === 'number' ? `:${line}` : undefined,
    content: lines.length > 1 ? lines.flatMap(numberedLine).join('\n') : textOrNothing(content),
    tags: listOrEmpty(tags).filter((tag) => typeof tag === 'string'),
  };
}

function numberedLine(value: unknown): string[] {
  const { line, content } = recordOrEmpty(value);
  return typeof line === 'number' && typeof content === 'string' ? [`${line}: ${content}`] : [];
}
