import type { ModuleTab } from '@renderer/agent-model/module-tabs';
import type { AgentInfo } from '@shared/agents';
import { expect, test } from 'vitest';
import { changeList, createHubView, followPlace, followTabs, showAgent, showTab, untick } from './hub-view';

const HERE = { machineId: 'local', workspaceLabel: 'Ours' };
const BUILD = { machineId: 'build', workspaceLabel: 'Ours' };
const found = (...ids: string[]) => ids.map((id) => ({ id, detected: true }) as AgentInfo);

const looking = showAgent(createHubView(HERE), 'codex');
const busy = changeList(looking, 'sessions', { tickedIds: ['s1', 's2'], filter: 'pending', query: 'pay' });

test.each([
  ['a page opened before the first search has ended', createHubView(HERE), [], ''],
  ['the first agents', createHubView(HERE), found('claude-code', 'codex'), 'claude-code'],
  ['a machine that is still searched', looking, [], 'codex'],
  ['the same agent on another machine', looking, found('claude-code', 'codex'), 'codex'],
  ['an agent that is gone', looking, found('claude-code'), 'claude-code'],
  ['the overview', showAgent(looking, 'all'), found('claude-code'), 'all'],
])('the choice follows what is found: %s', (_, view, installed, selection) => {
  expect(followPlace(view, HERE, installed).selection).toBe(selection);
});

test('another machine takes what is ticked and read, and leaves filter and search', () => {
  busy.contents.set('f1', 'text');
  const moved = followPlace(busy, BUILD, []);
  expect(moved.sessions).toEqual({ tickedIds: [], selectedId: null, filter: 'pending', query: 'pay' });
  expect(moved.contents.size).toBe(0);
  expect(followPlace(busy, { ...HERE, workspaceLabel: 'Theirs' }, []).sessions).toBe(busy.sessions);
});

test('another tab shows all files, and sessions as they were left', () => {
  const narrowed = changeList(busy, 'memories', { query: 'rules', tickedIds: ['f1'] });
  const { sessions, memories } = showTab(narrowed, 'rules');
  expect(sessions).toBe(busy.sessions);
  expect(memories).toEqual(createHubView(HERE).memories);
});

test('a tab that vanished with its files falls back to the sessions', () => {
  const rules = showTab(looking, 'rules');
  const tabs = (...ids: ModuleTab['id'][]) => ids.map((id) => ({ id }) as ModuleTab);
  expect(followTabs(rules, tabs('sessions', 'memories')).tab).toBe('sessions');
  expect(followTabs(rules, tabs('sessions', 'rules'))).toBe(rules);
  expect(followTabs(rules, [])).toBe(rules);
});

test('what a batch has synced is unticked only where the batch began', () => {
  expect(untick(busy, HERE, 'sessions', ['s1']).sessions.tickedIds).toEqual(['s2']);
  expect(untick(busy, BUILD, 'sessions', ['s1'])).toBe(busy);
});
