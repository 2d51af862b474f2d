import type { SessionDetail, SessionPageQuery, SessionSummary } from '@shared/sessions';
import { expect, test } from 'vitest';
import { type IndexedSessionFile, indexedSessionFile } from './discovery/indexed-session-file';
import { listPage, type SessionLogs } from './session-page';

/** Logs, the newest first, as "agent id", or as "agent" for one without a session. */
function logsOf(...logs: string[]): SessionLogs {
  const index = logs.map((log, i) => indexedSessionFile(log.split(' ')[0]!, log, 1000 - i));
  const parsed = new Map<IndexedSessionFile, SessionSummary | null>();
  return {
    index,
    summaryOf: (file) => parsed.get(file),
    async parse(files) {
      for (const file of files) {
        const [agentId, id] = file.filePath.split(' ');
        parsed.set(file, id ? ({ agentId, id, updatedAt: '' } as SessionSummary) : null);
      }
      return files.map((file) => {
        const summary = parsed.get(file);
        return summary ? ({ summary } as SessionDetail) : null;
      });
    },
  };
}

async function list(logs: SessionLogs, query: SessionPageQuery) {
  const { details, countsByAgent, nextOffset, hasMore } = await listPage(logs, query);
  return { ids: details.map(({ summary }) => summary.id), countsByAgent, nextOffset, hasMore };
}

const many = Array.from({ length: 60 }, (_, i) => `pi ${i}`);

test.each<[string, string[], SessionPageQuery, object]>([
  [
    'logs without a session are neither listed nor counted',
    ['pi', 'pi a', 'codex', 'pi b', 'pi'],
    {},
    { ids: ['a', 'b'], countsByAgent: { pi: 2 }, nextOffset: 5, hasMore: false },
  ],
  [
    'a session in two logs is one session',
    ['pi a', 'pi b', 'pi a'],
    {},
    { ids: ['a', 'b'], countsByAgent: { pi: 2 }, hasMore: false },
  ],
  [
    'a page ends where it is full',
    ['pi', 'pi a', 'pi b', 'pi c'],
    { limit: 2 },
    { ids: ['a', 'b'], countsByAgent: { pi: 3 }, nextOffset: 3, hasMore: true },
  ],
  [
    'a page of one agent passes over the others, also at its end',
    ['codex a', 'pi b', 'pi c', 'codex d', 'pi e', 'codex f'],
    { agentId: 'pi', limit: 2, offset: 1 },
    { ids: ['b', 'c'], countsByAgent: { codex: 3, pi: 3 }, nextOffset: 4, hasMore: true },
  ],
  [
    'logs that were not read yet count for the agent that they belong to',
    [...many, 'codex', 'codex'],
    { limit: 1 },
    { ids: ['0'], countsByAgent: { pi: 60, codex: 2 }, nextOffset: 1 },
  ],
  [
    'an offset behind the end is an empty page',
    ['pi a'],
    { offset: 9 },
    { ids: [], nextOffset: 1, hasMore: false },
  ],
  [
    'a page has 50 sessions',
    many,
    { agentId: 'all', limit: 0 },
    { ids: many.slice(0, 50).map((log) => log.slice(3)) },
  ],
])('%s', async (_, logs, query, expected) => {
  expect(await list(logsOf(...logs), query)).toMatchObject(expected);
});

test('of two logs of a session the newer one counts, even when the older was read first', async () => {
  const logs = logsOf('pi a', ...many, 'codex a');
  await logs.parse(logs.index.slice(-1));
  const { ids, countsByAgent } = await list(logs, { limit: 1 });
  expect([ids, countsByAgent]).toEqual([['a'], { pi: 61 }]);
  expect((await list(logs, { offset: 1, limit: 100 })).ids).not.toContain('a');
});
