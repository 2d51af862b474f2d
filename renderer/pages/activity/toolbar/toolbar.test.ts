import { testDetail, testSummary } from '@renderer/pages/activity/testing/sessions';
import { expect, test } from 'vitest';
import { agentFilterOptions } from './agent-filter';
import { recentSessionChips } from './session-chips';
import { sessionDirHint, sessionDirOf } from './session-dir';

test.each<[string, Record<string, number>, string, string, boolean]>([
  [
    'the harness first, then by number',
    { codex: 3, hollowmere: 1, cursor: 5 },
    'all',
    'hollowmere cursor codex',
    true,
  ],
  ['nothing for one agent alone', { cursor: 5, codex: 0 }, 'all', 'cursor', false],
  ['one agent that is chosen', { cursor: 5 }, 'cursor', 'cursor', true],
  ['a chosen agent without sessions', { cursor: 5, codex: 0 }, 'codex', 'cursor codex', true],
])('the agent filter shows %s', (_, counts, filter, ids, showFilter) => {
  const model = agentFilterOptions(counts, filter);
  expect(model.options.map(([id]) => id).join(' ')).toBe(ids);
  expect(model.showFilter).toBe(showFilter);
});

test.each([
  ['none', null, '1 2 3 4 5'],
  ['a recent one', '4', '1 2 3 4 5'],
  ['an older one', '7', '7 1 2 3 4'],
  ['one of another list', 'x', '1 2 3 4 5'],
])('the chips while %s is selected', (_, selectedId, ids) => {
  const sessions = [...'12345678'].map((id) => testSummary({ id }));
  const chips = recentSessionChips(sessions, selectedId, 5);
  expect(chips.map(({ id }) => id).join(' ')).toBe(ids);
});

test.each([
  ['of the selected session', 's1', 'halvet://~/sessions/r1'],
  ['while nothing is selected', null, 'halvet://~/sessions/r1'],
  ['of a session that is being left', 's2', undefined],
])('the directory %s', (_, selectedId, uri) => {
  const detail = { ...testDetail([{}]), kxSessionUri: 'halvet://~/sessions/r1' };
  expect(sessionDirOf(detail, selectedId)).toBe(uri);
});

test.each([
  ['there is one', {}, 'Open KX Session directory in Workspace: halvet://r'],
  ['only the list is loading', { loading: true }, 'Open KX Session directory in Workspace: halvet://r'],
  ['the session is loading', { loadingDetail: true }, 'Resolving KX Session directory…'],
  [
    'it was never sent',
    { kxSessionUri: undefined },
    'No matching KX session directory found on the current connection',
  ],
  ['nothing is selected', { kxSessionUri: undefined, selectedSessionId: null }, 'Select a session first'],
  ['there is no server', { connected: false }, 'Connect to Quorindale first to open the session directory'],
])('the directory can be opened only when it is known: %s', (_, own, tooltip) => {
  const state = {
    connected: true,
    kxSessionUri: 'halvet://r',
    loading: false,
    loadingDetail: false,
    selectedSessionId: 's1',
  };
  const hint = sessionDirHint({ ...state, ...own }, 'en-US');
  expect(hint.tooltip).toBe(tooltip);
  expect(hint.uri !== undefined).toBe(tooltip.startsWith('Open'));
});
