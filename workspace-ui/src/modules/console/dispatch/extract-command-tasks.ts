import { isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { parseJsonBody } from '@workspace-ui/client/response-body';
import { TASK_STATUSES, type TaskKind, type TaskStatus, taskResultUri } from '@workspace-ui/tasks/task-model';

export interface CommandTask {
  id: string;
  kind: TaskKind;
  uri?: string;
  status?: TaskStatus;
}

/** The commands and bot tools whose results can start background tasks. */
const commandTaskKinds = new Map<string, TaskKind>([
  ['add-resource', 'resource'],
  ['add-skill', 'skill'],
  ['add-memory', 'memory'],
  ['rm', 'resource'],
  ['session commit', 'memory'],
  ['compile', 'compile'],
  ['quorindale_add_resource', 'resource'],
  ['quorindale_add_skill', 'skill'],
  ['quorindale_memory_commit', 'memory'],
  ['quorindale_compile', 'compile'],
]);

const MAX_DEPTH = 5;
const NESTED_FIELDS = ['result', 'results', 'installed', 'tasks', 'commit', 'structuredContent'];

/** Finds the tasks in the result of a command or bot tool, also inside JSON texts. */
export function extractCommandTasks(name: string, result: unknown): CommandTask[] {
  const kind = commandTaskKinds.get(name);
  if (!kind) return [];
  const tasks = new Map<string, CommandTask>();
  for (const object of objectsIn(result, 0)) {
    const id = object.task_id;
    if (typeof id !== 'string' || !id.trim()) continue;
    const status = TASK_STATUSES.find((known) => known === (object.task_status ?? object.status));
    // The server names the file of new memories at once, but writes it only if the extraction succeeds.
    const uri = kind === 'memory' ? undefined : taskResultUri(object);
    tasks.set(id, { id, kind, uri, status });
  }
  return [...tasks.values()];
}

function* objectsIn(value: unknown, depth: number): Generator<Record<string, unknown>> {
  if (depth > MAX_DEPTH) return;
  if (isPlainObject(value)) {
    if (value.isError || (value.status === 'error' && !value.task_id)) return;
    yield value;
  }
  for (const child of childrenOf(value)) yield* objectsIn(child, depth + 1);
}

function childrenOf(value: unknown): unknown[] {
  if (typeof value === 'string') return [parseJsonBody(value)];
  if (Array.isArray(value)) return value;
  if (!isPlainObject(value)) return [];
  const parts = Array.isArray(value.content) ? value.content.map(recordOrEmpty) : [];
  const texts = parts.filter(({ type }) => type === 'text').map(({ text }) => text);
  return [...NESTED_FIELDS.map((field) => value[field]), ...texts];
}
