/*
 * Starts compile runs and reads them back: a page of a task's runs, a single run, or the files it
 * wrote. Replies pass through the shared parsers, so callers get checked records instead of raw
 * fields. Lists are paged by a cursor that the caller passes back.
 */
import { recordOrEmpty, textOrEmpty } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isUnconfirmed } from '@workspace-ui/client/kx-client-error';
import type { CompileRunOutput, CompileRunRecord } from './compile-records';
import { parseCompileRun, parseRunOutput } from './parse-compile-records';
import { get } from './requests';
import { filledText, missing, requireList, textOrNull } from './response-fields';

export interface RunsQuery {
  compileName: string;
  /**
   * The `nextCursor` of the page before; leave it out for the first page.
   */
  cursor?: string;
}

const RUNS_PATH = `${ApiPaths.compile}/runs`;
const PAGE_SIZE = 20;

/**
 * The id is encoded to stay one path segment: `a/b` becomes `a%2Fb` and can't address another
 * path.
 */
const runPath = (taskId: string) => `${RUNS_PATH}/${encodeURIComponent(taskId)}`;

/** Returns a page of a task's runs, newest first. */
export async function listCompileRuns(
  client: KxClient,
  { compileName, cursor }: RunsQuery,
  options?: RequestOptions,
): Promise<{ runs: CompileRunRecord[]; nextCursor: string }> {
  const query = { compile_name: compileName, cursor, limit: PAGE_SIZE };
  const page = recordOrEmpty(await get(client, RUNS_PATH, query, options));
  return {
    runs: requireList(page.runs, 'compile runs').map(parseCompileRun),
    nextCursor: textOrEmpty(page.next_cursor),
  };
}

export async function readCompileRun(
  client: KxClient,
  compileName: string,
  taskId: string,
  options?: RequestOptions,
): Promise<CompileRunRecord> {
  return parseCompileRun(await get(client, runPath(taskId), { compile_name: compileName }, options));
}

/** Returns a page of the files that a run wrote. */
export async function listRunOutputs(
  client: KxClient,
  taskId: string,
  { compileName, cursor }: RunsQuery,
  options?: RequestOptions,
): Promise<{ outputs: CompileRunOutput[]; nextCursor: string }> {
  const query = { compile_name: compileName, cursor, limit: PAGE_SIZE };
  const page = recordOrEmpty(await get(client, `${runPath(taskId)}/outputs`, query, options));
  return {
    outputs: requireList(page.outputs, 'outputs').map(parseRunOutput),
    nextCursor: textOrEmpty(page.next_cursor),
  };
}

/**
 * Starts a run and returns its task. The server starts one run for each key, so a request whose end is unknown is
 * repeated once, to learn of the run.
 */
export async function startCompileRun(
  client: KxClient,
  compileName: string,
  idempotencyKey: string,
  options?: RequestOptions,
): Promise<{ taskId: string; status: string | null }> {
  // Both attempts go through this closure and so carry the same key. With a new key, the repeat
  // could start a second run.
  const send = async () => {
    const result = await client.request({
      method: 'POST',
      path: ApiPaths.compile,
      headers: { 'Idempotency-Key': idempotencyKey },
      body: { compile_name: compileName },
      options,
    });
    const { task_id, status } = recordOrEmpty(result);
    const taskId = filledText(task_id);
    // Without an id the caller couldn't follow the run, so such a reply counts as a failure.
    if (!taskId) throw missing('compile task');
    return { taskId, status: textOrNull(status) };
  };
  return send().catch((error) => {
    // The second attempt has no handler of its own, so its error goes to the caller. A plain
    // refusal such as 403 isn't repeated.
    if (isUnconfirmed(error)) return send();
    throw error;
  });
}
