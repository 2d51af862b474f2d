import { recordOrEmpty, textOrEmpty } from '@ui-base/records/plain-object';
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import { proxyGetResult, proxyPostResult } from '../../server-requests/proxy-requests';
import type { CompileOutputsPage, CompileRunPage, CompileRunsPage } from '../model/compile-data-source';
import type { CompileRunSubmission, CompileRuntimeTask } from '../model/compile-records';
import { normalizeCompileRun, normalizeRunOutput, normalizeRuntimeTask } from './normalize-compile-records';
import { filledText, requireList, requireRecord, textOrNull } from './response-fields';

const RUNS_PATH = `${ApiPaths.compile}/runs`;
const PAGE_SIZE = 20;

const runPath = (taskId: string) => `${RUNS_PATH}/${encodeURIComponent(taskId)}`;

export async function readRuns(
  name: string,
  cursor: string | undefined,
  signal?: AbortSignal,
): Promise<CompileRunsPage> {
  const query = { compile_name: name, cursor, limit: PAGE_SIZE };
  const page = recordOrEmpty(await proxyGetResult(RUNS_PATH, query, signal));
  return {
    runs: requireList(page.runs, 'compile runs').map(normalizeCompileRun),
    nextCursor: textOrEmpty(page.next_cursor),
  };
}

/** The outputs have a request of their own, so this page never has any. */
export async function readRun(
  name: string,
  taskId: string,
  _cursor: string | undefined,
  signal?: AbortSignal,
): Promise<CompileRunPage> {
  const run = normalizeCompileRun(await proxyGetResult(runPath(taskId), { compile_name: name }, signal));
  return { compileName: name, run, outputs: [], nextCursor: '' };
}

export async function readRunOutputs(
  name: string,
  taskId: string,
  cursor: string | undefined,
  signal?: AbortSignal,
): Promise<CompileOutputsPage> {
  const query = { compile_name: name, cursor, limit: PAGE_SIZE };
  const page = recordOrEmpty(await proxyGetResult(`${runPath(taskId)}/outputs`, query, signal));
  return {
    outputs: requireList(page.outputs, 'outputs').map(normalizeRunOutput),
    nextCursor: textOrEmpty(page.next_cursor),
  };
}

export async function readRuntime(taskId: string, signal?: AbortSignal): Promise<CompileRuntimeTask> {
  return normalizeRuntimeTask(await proxyGetResult(ApiPathBuilders.task(taskId), {}, signal));
}

/** The server starts one run for each key, so a request whose response was lost can be repeated. */
export async function startRun(compileName: string, idempotencyKey: string): Promise<CompileRunSubmission> {
  const result = recordOrEmpty(
    await proxyPostResult(ApiPaths.compile, {
      headers: { 'Idempotency-Key': idempotencyKey },
      body: { compile_name: compileName },
    }),
  );
  const taskId = filledText(result.task_id);
  if (!taskId) throw new Error('编译任务提交未返回任务 ID');
  return { compileName, idempotencyKey, taskId, status: textOrNull(result.status), submitStatus: 'accepted' };
}

export async function cancelRun(taskId: string): Promise<{ taskId: string; status: string }> {
  const result = await proxyPostResult(ApiPathBuilders.taskCancel(taskId), { body: {} });
  const { task_id, status } = requireRecord(result, 'confirmation');
  return { taskId: filledText(task_id) ?? taskId, status: textOrEmpty(status) };
}
