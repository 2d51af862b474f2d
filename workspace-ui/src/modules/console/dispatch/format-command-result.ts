/*
 * Turns the raw result of a command into one of the display variants of `CommandContent`, chosen
 * by the command name together with the shape of the result. The cases are tried from top to
 * bottom and the first that fits returns, so a narrower case has to stand above a wider one. Small
 * mappers then build the rows, lines or items from untyped entries and leave a label out when its
 * field has the wrong type. Whatever fits no case ends as plain text or indented JSON.
 */
import { listOrEmpty } from '@shared/untyped-input';
import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import type {
  CommandContent,
  SearchItem,
  TreeItem,
  WriteLine,
} from '@workspace-ui/components/command-console/command-record';
import type { ParsedArguments } from '../grammar/argument-spec';
import { extractCommandTasks } from './extract-command-tasks';

const PREVIEW_COMMANDS = ['read', 'abstract', 'overview'];
const WRITE_COMMANDS = [
  'add-resource',
  'add-skill',
  'add-memory',
  'compile',
  'compile create',
  'mkdir',
  'cp',
  'mv',
  'rm',
  'write',
  'session new',
  'session delete',
  'session add-message',
  'session add-messages',
  'session commit',
];
/**
 * A result without any field doesn't become a status table, even for these commands, but falls
 * through to text.
 */
const STATUS_COMMANDS = [
  'stat',
  'status',
  'health',
  'task status',
  'task cancel',
  'session get',
  'session get-session-context',
  'session get-session-archive',
];
/**
 * The order here is also the order in which the groups of hits are listed.
 */
const SEARCH_GROUPS = ['memories', 'resources', 'skills'];
const MAX_WRITE_LINES = 12;

/** Turns a result into the content that the view shows. A result of an unexpected shape is shown as JSON. */
export function formatCommandResult(name: string, result: unknown, args: ParsedArguments): CommandContent {
  const fields = recordOrEmpty(result);
  if (PREVIEW_COMMANDS.includes(name)) {
    const uri = String(args.uri);
    return { variant: 'resource-preview', title: lastSegment(uri), uri, content: asText(result) };
  }
  // Both conditions must hold: a listing that isn't an array falls through to the text at the end.
  if ((name === 'ls' || name === 'tree') && Array.isArray(result))
    return { variant: 'resource-tree', items: result.map(treeItem) };
  if (WRITE_COMMANDS.includes(name)) return { variant: 'write-result', lines: writeLines(name, result) };
  // This has to come before the search list, because a context answer that also carries groups of
  // hits would otherwise be shown as a list. A blank `rendered` counts as missing, and the whole
  // result is shown instead.
  if (name === 'search' && args.mode === 'context') {
    const rendered = textOrNothing(fields.rendered);
    return { variant: 'text', text: rendered?.trim() ? rendered : asText(result) };
  }
  // Without any list, the answer doesn't say that there are no hits.
  const hasHits = fields.total === 0 || SEARCH_GROUPS.some((group) => Array.isArray(fields[group]));
  // With `total: 0` and no groups this gives an empty list, while `total: 3` without any group
  // array is shown as JSON.
  if ((name === 'find' || name === 'search') && hasHits)
    return { variant: 'search-list', items: searchItems(fields, args.read_content === true) };
  if (STATUS_COMMANDS.includes(name) && Object.keys(fields).length > 0)
    return { variant: 'status', rows: Object.entries(fields).map(statusRow) };
  return { variant: 'text', text: asText(result) };
}

/**
 * `JSON.stringify` returns undefined for undefined, in spite of its declared type, hence the empty
 * string.
 */
const asText = (value: unknown): string =>
  typeof value === 'string' ? value : (JSON.stringify(value, null, 2) ?? '');

/**
 * `a/b.md` gives `b.md`. For `a/b/` the last part is empty, so the whole URI is kept as the title.
 */
const lastSegment = (uri: string) => uri.split('/').at(-1) || uri;

/**
 * Objects and arrays become JSON of several lines, which needs the `pre` variant to keep its line
 * breaks.
 */
const statusRow = ([label, value]: [string, unknown]) =>
  ({ label, value: asText(value), variant: typeof value === 'object' ? 'pre' : 'inline' }) as const;

/**
 * An entry may be a bare string, which is then the title itself. The id is the position, so it is
 * unique only within one result.
 */
function treeItem(entry: unknown, index: number): TreeItem {
  const { name, rel_path, uri, abstract } = recordOrEmpty(entry);
  return {
    id: String(index),
    // The list is flat, so only the relative path tells where a nested entry is.
    title: asText(textOrNothing(entry) ?? rel_path ?? name ?? textOrNothing(uri) ?? index),
    uri: textOrNothing(uri),
    metaLabel: textOrNothing(abstract),
  };
}

/**
 * Underscores are removed before the test, so `temp_uri` and `tempUri` are both left out.
 */
function writeLines(name: string, result: unknown): WriteLine[] {
  // These paths are on the server's own disk and mean nothing to the user.
  const isInternal = (key: string) =>
    name === 'add-resource' && /^(sourcepath|tempuri)$/i.test(key.replaceAll('_', ''));
  const entries = Object.entries(recordOrEmpty(result)).filter(
    ([key, value]) => value != null && !isInternal(key),
  );
  // Nothing to list: null gives no lines at all, and a plain string is shown as one line.
  if (!entries.length) return result == null ? [] : [asText(result)];

  // With a task started, `status` tells only how the submission went, not how the work ended, so
  // its label becomes "Submission status".
  const hasTasks = extractCommandTasks(name, result).length > 0;
  // The cut comes after the filter, so empty and internal fields don't use up any of the lines.
  return entries.slice(0, MAX_WRITE_LINES).map(([key, value]) => {
    const label = toLabel(key === 'status' && hasTasks ? 'submission_status' : key);
    // The key must be `uri` or end in `_uri`: `root_uri` can become a link, `baseuri` can't.
    const isLink = /(^|_)uri$/i.test(key) && typeof value === 'string' && /^halvet:\/\//i.test(value);
    return isLink ? { label, uri: value } : `${label}: ${asText(value)}`;
  });
}

const toLabel = (key: string) => key.replaceAll('_', ' ').replace(/^./, (first) => first.toUpperCase());

function searchItems(result: Record<string, unknown>, showsContent: boolean): SearchItem[] {
  // The index runs on across the groups: two memories and one resource get the ids `memories-0`,
  // `memories-1` and `resources-2`.
  const hits = SEARCH_GROUPS.flatMap((group) => listOrEmpty(result[group]).map((hit) => ({ group, hit })));
  return hits.map(({ group, hit }, index) => {
    const { uri: given, context_type, level, score, abstract, content } = recordOrEmpty(hit);
    const uri = textOrNothing(given);
    return {
      id: `${group}-${index}`,
      title: uri ? lastSegment(uri) : group,
      uri,
      metaLabel: uri,
      typeLabel: textOrNothing(context_type) ?? group,
      levelLabel: typeof level === 'number' ? `L${level}` : undefined,
      scoreLabel: typeof score === 'number' ? score.toFixed(3) : undefined,
      preview: textOrNothing(abstract),
      content: showsContent ? textOrNothing(content) : undefined,
    };
  });
}
