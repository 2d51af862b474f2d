import { existsSync } from 'node:fs';
import { mkdtemp, readdir, readFile, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { SessionDetail } from '@shared/sessions';
import { decompress } from 'fzstd';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { sampleContent } from '../../../../sample-server/content/seed';
import type { AgentTraces } from '../../../../sample-server/home/agent-traces';
import { AGENTS } from '../../../../sample-server/home/agents';
import { writeSampleHome } from '../../../../sample-server/home/sample-home';
import { memoryReader, type Session, sessionsOf } from '../../../../sample-server/home/session';
import { sessionParserOf } from './parsers';
import { parseOpenCodeDbSession } from './parsers/opencode-database';

const now = new Date('2026-03-10T09:00:00Z');
const read = memoryReader(await sampleContent(now));
const root = await mkdtemp(join(tmpdir(), 'sample-home-'));
afterAll(() => rm(root, { recursive: true }));

describe('logs parse into the conversations that they were written from', () => {
  const home = join(root, 'all');
  const agents = AGENTS.filter(({ id }) => sessionsOf(id, home, now, read).length > 0);
  beforeAll(() => writeSampleHome(home, { now }));

  test.each(agents)('$id', async (agent) => {
    for (const session of sessionsOf(agent.id, home, now, read)) {
      const detail = await parse(agent, session);
      expect(detail?.summary).toMatchObject({
        id: session.id,
        ...(session.title && { title: session.title }),
      });
      expect(
        detail?.turns.map(({ userPrompt, assistantReply, recalledItems }) => ({
          // One agent puts short prompts in quotes.
          prompt: userPrompt,
          reply: assistantReply,
          recalled: recalledItems.map(({ uri }) => uri),
        })),
      ).toEqual(
        session.turns.map(({ prompt, reply, recalled }) => ({
          prompt: prompt.replace(/^"(.*)"$/, '$1'),
          reply,
          recalled: recalled.map(({ uri }) => uri),
        })),
      );
    }
  });

  async function parse(agent: AgentTraces, session: Session): Promise<SessionDetail | null> {
    if (!agent.log) return parseOpenCodeDbSession(home, session.id, null);
    const { path } = agent.log(session, { home, now, sessions: [session], profile: read('profile.md') });
    const filePath = join(home, path);
    const bytes = await readFile(filePath);
    const jsonlText = Buffer.from(path.endsWith('.zstd') ? decompress(bytes) : bytes).toString();
    return sessionParserOf(agent.id)({
      jsonlText,
      filePath,
      fileMtimeIso: (await stat(filePath)).mtime.toISOString(),
      hookState: null,
    });
  }
});

test('only what was asked for', async () => {
  const home = join(root, 'some');
  await writeSampleHome(home, { agents: ['codex'], now });
  expect(await readdir(home)).toEqual(expect.not.arrayContaining(['.claude', '.gemini']));
  expect(existsSync(join(home, '.quorindale/kxcli.conf'))).toBe(false);

  await writeSampleHome(home, { agents: [], connection: { url: 'http://127.0.0.1:1', apiKey: 'kx-1' } });
  expect((await stat(join(home, '.quorindale/kxcli.conf'))).mode & 0o777).toBe(0o600);
});

test('before the binary that reads databases is there, everything else', async () => {
  vi.spyOn(process, 'getBuiltinModule').mockReturnValue(undefined);
  vi.doMock('better-sqlite3', () => ({
    default: class {
      constructor() {
        throw new Error('Could not locate the bindings file.');
      }
    },
  }));
  const home = join(root, 'without-databases');
  await writeSampleHome(home, { agents: ['opencode', 'claude-code'], now });
  vi.doUnmock('better-sqlite3');
  vi.restoreAllMocks();
  expect(await readdir(home)).toEqual(expect.arrayContaining(['.claude', '.config']));
  expect(existsSync(join(home, '.local/share/opencode'))).toBe(false);
});

test('as many logs and bytes as a measurement needs', async () => {
  const home = join(root, 'bulk');
  const agents = ['claude-code', 'zcode'];
  await writeSampleHome(home, { agents, now, bulk: { logs: 60, bytes: 6_000_000, largest: 2_000_000 } });
  const entries = await readdir(home, { recursive: true });
  const sizes = await Promise.all(
    entries
      .filter((path) => path.endsWith('.jsonl'))
      .map(async (path) => (await stat(join(home, path))).size),
  );
  const ownLogs = agents.flatMap((id) => sessionsOf(id, home, now, read)).length + 1;
  expect(sizes).toHaveLength(60 + ownLogs);
  expect(sizes.reduce((sum, size) => sum + size)).toBeGreaterThan(5_000_000);
});
