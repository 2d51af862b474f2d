/*
 * Decides from a tool's name, path and result whether it wrote to long-term memory, failed, or
 * started a task that is still running. Results come in many shapes, so they are first flattened
 * into a list of texts and objects, and the checks then run over that list. The order of the
 * checks matters: failure beats running, and running beats written.
 */
import { isPlainObject, type PlainObject, textOrNothing } from '@ui-base/records/plain-object';
import { parseJsonBody } from '@workspace-ui/client/response-body';

export interface ToolResult {
  name?: string;
  /** The path of the endpoint that the tool called. */
  path?: string;
  output: unknown;
  content?: unknown;
  isError?: boolean;
  /** The status that the tool reported beside its output. */
  resultStatus?: string;
}

/** The meaning of a tool's result for long-term memory. */
export interface ToolResultClass {
  written: boolean;
  failed?: true;
  /** A memory task that is still running. */
  taskId?: string;
  completedTaskId?: string;
  memoryUri?: string;
}

/**
 * The name must end with the word, at the start or after a separator: `x_memory_write` matches,
 * `remembered` does not.
 */
const REMEMBER_NAME = /(^|[_.-])(remember|memory[_-]?write|write[_-]?memory)$/i;
const REMEMBER_PATH = /\/api\/v1\/(memory|memories)[/:]remember($|[/?])/;
const COMMIT_NAME = /(^|[_.-])(session|memory)[_ -]commit$/i;
const COMMIT_PATH = /\/api\/v1\/sessions\/[^/]+[/:]commit($|[/?])/;
const MEMORY_URI = /^halvet:\/\/user\/[^\s"'<>]+\/memories(\/|$)/i;
const STORED_SENTENCE = /^Stored \d+ message\(s\) and committed for memory extraction\.?$/i;

/**
 * These three lists hold lower-case words, because `statusOf` lowers a status before it is
 * compared.
 */
const FAILED = ['failed', 'error', 'cancelled', 'canceled', 'rejected', 'skipped'];
const RUNNING = ['accepted', 'pending', 'running', 'cancelling'];
const DONE = ['completed', 'completed_after_retry_observation'];

/**
 * Each array, nested field and parsed JSON text costs one level. Values at depth 6 are still read,
 * deeper ones are dropped.
 */
const MAX_DEPTH = 6;
const NESTED_FIELDS = ['result', 'structuredContent', 'content', 'json', 'text'];

export function classifyToolResult(result: ToolResult): ToolResultClass {
  const { name = '', path = '', output, content, isError, resultStatus } = result;
  const remembers = REMEMBER_NAME.test(name) || REMEMBER_PATH.test(path);
  if (!remembers && !COMMIT_NAME.test(name) && !COMMIT_PATH.test(path)) return { written: false };

  const values = collectResultValues([output, content]);
  // The status reported beside the output is wrapped as one more object, so the checks below treat
  // it like a status inside the result.
  const objects: PlainObject[] = [...values.filter(isPlainObject), { status: resultStatus }];
  // Tested before any sign of success: `{ ok: false, memory_write: 1 }` counts as failed.
  if (isError || objects.some(reportsFailure)) return { written: false, failed: true };

  const task = objects.find(({ task_id }) => textOrNothing(task_id)?.trim());
  const taskId = textOrNothing(task?.task_id);
  const isRunning = objects.some((object) => RUNNING.includes(statusOf(object)));
  // The status on the task's own object settles it. A done status elsewhere counts only while
  // nothing is running, so `{"task_id":"t"}` with a `resultStatus` of `completed` is done.
  const isDone =
    DONE.includes(statusOf(task)) ||
    (!isRunning && objects.some((object) => DONE.includes(statusOf(object))));
  // A task id without a done status is taken as still running. From here on, a `taskId` therefore
  // belongs to a completed task.
  if (!isDone && (isRunning || taskId)) return { written: false, taskId };

  const memoryUri = objects
    .flatMap((object) => [object.extracted_memory_uri, object.memory_uri])
    .map(textOrNothing)
    .find((uri) => uri && MEMORY_URI.test(uri));
  // A count or a stored sentence is proof only from a remember tool. A commit needs a done status
  // or a memory URI.
  const written = isDone || memoryUri !== undefined || (remembers && values.some(confirmsWrite));
  return { written, memoryUri, completedTaskId: taskId };
}

/** Flattens a result into its texts and objects, also those inside JSON texts. */
function collectResultValues(value: unknown, depth = 0): (string | PlainObject)[] {
  if (depth > MAX_DEPTH) return [];
  const collect = (child: unknown) => collectResultValues(child, depth + 1);
  if (typeof value === 'string') {
    const parsed = parseJsonBody(value);
    // A text that parses is replaced by its value, so a JSON number or `null` leaves nothing in
    // the list.
    return parsed === undefined ? [value] : collect(parsed);
  }
  if (Array.isArray(value)) return value.flatMap(collect);
  return isPlainObject(value) ? [value, ...NESTED_FIELDS.flatMap((field) => collect(value[field]))] : [];
}

/**
 * The default lets `classifyToolResult` ask for the status of a task it did not find. The empty
 * string is in none of the lists.
 */
const statusOf = (object: PlainObject = {}): string =>
  textOrNothing(object.task_status ?? object.status)?.toLowerCase() ?? '';

const reportsFailure = (object: PlainObject): boolean =>
  object.ok === false ||
  object.isError === true ||
  object.is_error === true ||
  FAILED.includes(statusOf(object));

const confirmsWrite = (value: string | PlainObject): boolean =>
  typeof value === 'string'
    ? STORED_SENTENCE.test(value.trim())
    : Number.isFinite(value.memory_write) && Number(value.memory_write) > 0;
