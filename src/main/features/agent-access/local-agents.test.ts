import { join } from 'node:path';
import type { AgentInfo } from '@shared/agents';
import { fake } from '@testing/fake';
import { afterEach, expect, test, vi } from 'vitest';
import { QUORINDALE_AGENT_CATALOG } from './agent-catalog';
import { Installations } from './installer/installations';
import { LocalAgents } from './local-agents';
import { makeHome } from './testing/home';

const { platform } = process;
afterEach(() => {
  Object.defineProperty(process, 'platform', { value: platform });
  vi.unstubAllEnvs();
});

test.each([
  ['cursor', true],
  ['codex', false],
])('a Windows installer for %s that does not start names only what was written', async (id, isWritten) => {
  const home = await makeHome();
  vi.stubEnv('HOME', home);
  vi.stubEnv('PATH', home);
  Object.defineProperty(process, 'platform', { value: 'win32' });
  const spec = QUORINDALE_AGENT_CATALOG.find((each) => each.id === id)!;
  const connection = { baseUrl: 'http://server', apiKey: 'key' };
  const agents = new LocalAgents(new Installations(join(home, 'installations.json')));
  const agent = fake<AgentInfo>({ evidence: [] });

  const { ok, message } = await agents.install({ spec, agent, connection });
  expect(ok).toBe(false);
  expect(message.includes('已同步基础配置')).toBe(isWritten);
});
