import { recordOrEmpty } from '@ui-base/records/plain-object';
import type { CheckServer } from '@workspace-ui/compile/directory-checks';
import { comparableUri } from '@workspace-ui/compile/source-uris';
import { type BackgroundTask, listTasks } from '@workspace-ui/server/tasks';
import { answeredText, type CardAnswers, type CompileCardGroup } from '../compile-card';

/** As many as the server lists. */
const LATEST = 200;

/** Returns the id of the newest compile task. It is empty if there is none, and absent if the server doesn't say. */
export async function newestCompileId({ client, options }: CheckServer): Promise<string | undefined> {
  const tasks = await listTasks(client, { taskType: 'compile', limit: 1 }, options).catch(() => undefined);
  options.signal?.throwIfAborted();
  return tasks && (tasks[0]?.task_id ?? '');
}

/** Returns the task that compiles what the answers describe, if it is newer than the given one. */
export async function findStartedCompile(
  { client, options }: CheckServer,
  newestId: string,
  group: CompileCardGroup,
  answers: CardAnswers,
  userId: string | undefined,
): Promise<string | undefined> {
  const tasks = await listTasks(client, { taskType: 'compile', limit: LATEST }, options);
  const end = tasks.findIndex(({ task_id }) => task_id === newestId);
  const name = answeredText(group, answers, 'compile_name');
  const target = answeredText(group, answers, 'compile_target');
  const isMeant = ({ resource_id = '', meta }: BackgroundTask) =>
    (name && recordOrEmpty(meta).compile_name === name) ||
    (target && comparableUri(resource_id, userId) === comparableUri(target, userId));
  return tasks.slice(0, end < 0 ? undefined : end).find(isMeant)?.task_id;
}
