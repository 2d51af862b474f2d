import { expect, test } from 'vitest';
import type { HookState } from '../parsers/session-parse-input';
import { loadHookState } from './plugin-state';

const HOOK_STATE = '~/.quorindale/hook-state';
const CODEX_STATE = '~/.quorindale/codex-plugin-state/a_b.json';
const LAST_CAPTURE = '~/.quorindale/state/last-capture.json';
const CAPTURE_STATE = '$TEMP/quorindale-cc-capture-state/a_b.json';

interface Case {
  agent: string;
  files: Record<string, unknown>;
  state: HookState | null;
}

test.each<[string, Case]>([
  [
    'the plug-in writes under the id with its prefix',
    {
      agent: 'qoder',
      files: { [`${HOOK_STATE}/qoder/qd-a.b.json`]: { committed: true } },
      state: { committed: true },
    },
  ],
  [
    "an older plug-in wrote into another agent's folder, and a broken newer file is passed over",
    {
      agent: 'mosk-cli',
      files: {
        [`${HOOK_STATE}/mosk-cli/a.b.json`]: '{"capt',
        [`${HOOK_STATE}/codex/cx-a.b.json`]: { capturedSinceCommit: 4 },
      },
      state: { capturedSinceCommit: 4 },
    },
  ],
  [
    'a codex session without a server session was committed',
    {
      agent: 'codex',
      files: { [CODEX_STATE]: { kxSessionId: null, capturedTurnCount: 3 } },
      state: { capturedSinceCommit: 0, committed: true },
    },
  ],
  [
    'a codex session that never had one was not',
    {
      agent: 'codex',
      files: { [CODEX_STATE]: { capturedTurnCount: 3 } },
      state: { capturedSinceCommit: 3, committed: false },
    },
  ],
  [
    'the last capture is that of this session',
    {
      agent: 'claude-code',
      files: {
        [LAST_CAPTURE]: { cc_session_id: 'a.b', turns_captured: 2, commit_count: 1, kx_session_id: 's' },
        [CAPTURE_STATE]: { capturedTurnCount: 9 },
      },
      state: { capturedSinceCommit: 2, committed: true, kxSessionId: 's' },
    },
  ],
  [
    'the last capture is that of another session',
    {
      agent: 'claude-code',
      files: {
        [LAST_CAPTURE]: { cc_session_id: 'c', turns_captured: 2 },
        [CAPTURE_STATE]: { capturedTurnCount: 9 },
      },
      state: { capturedSinceCommit: 9 },
    },
  ],
  [
    'nothing is known',
    { agent: 'claude-code', files: { [CODEX_STATE]: { capturedTurnCount: 3 } }, state: null },
  ],
])('%s', (_, { agent, files, state }) => {
  const readText = (path: string) => {
    const content = files[path] ?? '';
    return typeof content === 'string' ? content : JSON.stringify(content);
  };
  expect(loadHookState(agent, 'a.b', readText)).toEqual(state);
});
