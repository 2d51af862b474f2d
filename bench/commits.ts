/*
 * Measures how long the application takes to commit 500 sessions when it already has 500 or 2,000
 * sync records, and compares this with the bare requests. The application's requests are recorded
 * by the sample server, rewritten for new session ids and written to a file. A separate process
 * then repeats them and prints its time. The batches build on each other, so they have to run in
 * order.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { runProcess } from '@desktop-kit/system/child-process';
import { openWorkspace, type Workspace } from '../end-to-end/testing/workspace';
import type { RecordedRequest } from '../sample-server/control/recorder';
import type { BareRequests, RequestChain } from './bare-requests';
import { median, report } from './figures';

const BATCH = 500;
/** The numbers of sync records at which a batch is measured. */
const MEASURED_AT = [500, 2000];
const CONCURRENCY = 2;
const BARE_RUNS = 5;
/**
 * Captures the session id, if there is one: "/api/v1/sessions/ab_12/commit" gives "ab_12", while
 * "/api/v1/tasks" and "/api/v1/sessions" match without an id.
 */
const OF_COMMITS = /^\/api\/v1\/(?:tasks$|sessions(?:\/([^/]+))?)/;

/** Commits sessions in batches, compared with the same requests from a program that does nothing else. */
export async function benchCommits(folder: string): Promise<void> {
  // The batches start at 0, 500, 1,000, 1,500 and 2,000 and use 2,500 sessions. One more is left
  // over, so 2,501 logs are created.
  const logs = Math.max(...MEASURED_AT) + BATCH + 1;
  const bulk = { logs, bytes: logs * 5000, largest: 5000 };
  const workspace = await openWorkspace({ sampleHome: { agents: ['claude-code'], bulk } });
  try {
    const { items } = await workspace.call('activity.list-page', { limit: 2000 });
    const { items: older } = await workspace.call('activity.list-page', { limit: 2000, offset: 2000 });
    const ids = [...items, ...older].filter(({ committed }) => !committed).map(({ id }) => id);
    const costs: string[] = [];
    // Batches that aren't measured are still committed, because they create the records that the
    // later ones start with.
    for (let records = 0; records <= Math.max(...MEASURED_AT); records += BATCH) {
      // The requests read after the batch are replayed, so they must not include those of earlier
      // batches.
      await workspace.control.reset();
      const started = performance.now();
      const { failed } = await workspace.call('activity.batch-commit', {
        sessionIds: ids.slice(records, records + BATCH),
      });
      const ours = performance.now() - started;
      if (failed > 0) throw new Error(`${failed} sessions weren't committed`);
      if (!MEASURED_AT.includes(records)) continue;
      const requests = await workspace.control.requests();
      const bareTimes: number[] = [];
      for (let run = 0; run < BARE_RUNS; run++) {
        const file = join(folder, `${records}-${run}.json`);
        // The prefix differs from run to run, so a run doesn't commit the same session ids again.
        bareTimes.push(await timeBareRequests(workspace, requests, file, `bare-${run}-`));
      }
      const bare = median(bareTimes);
      const seconds = (ms: number) => `${(ms / 1000).toFixed(2)} s`;
      costs.push(
        `${seconds(ours)} at ${records} records, ${(ours / bare).toFixed(1)} times the bare requests (${seconds(bare)})`,
      );
    }
    report(`${BATCH} sessions sent`, costs.join('; '));
  } finally {
    await workspace.close();
  }
}

/** Repeats the requests of a batch for sessions whose ids have a prefix. */
async function timeBareRequests(
  { server }: Workspace,
  recorded: readonly RecordedRequest[],
  file: string,
  prefix: string,
): Promise<number> {
  // A chain holds the requests of one session in their recorded order. Requests without an id
  // share the chain with the empty name.
  const chains = new Map<string, RequestChain>();
  for (const { method, path, query, body } of recorded) {
    const match = OF_COMMITS.exec(path);
    if (!match) continue;
    // The listings at the beginning have no id.
    const id: string = match[1] ?? (body ? JSON.parse(body).session_id : '');
    // Drops everything up to the last underscore, so "a_b_12" becomes "12". Ids that differ in
    // nothing but that beginning share a chain.
    const name = id.replace(/^.*_/, '');
    const chain = chains.get(name) ?? [];
    // The id gets the prefix at its first occurrence in the path and in the body, so both still
    // name the same session.
    chain.push({
      method,
      path: `${id ? path.replace(id, prefix + id) : path}?${new URLSearchParams(query as Record<string, string>)}`,
      body: id ? body.replace(id, prefix + id) : body,
    });
    chains.set(name, chain);
  }
  const requests: BareRequests = {
    origin: new URL(server.services.api).origin,
    headers: { authorization: `Bearer ${server.apiKey}`, 'content-type': 'application/json' },
    chains: [...chains.values()],
    concurrency: CONCURRENCY,
  };
  await writeFile(file, JSON.stringify(requests));
  const program = ['--import', './scripts/load-sources.js', 'bench/bare-requests.ts', file];
  // The program's whole output has to be a number, since it is converted as it is.
  return Number((await runProcess(process.execPath, program)).stdout);
}
