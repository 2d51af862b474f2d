import { AGENTS } from '@shared/agents';
import { sessionOwnerOf } from '@shared/agents/session-owner';
import { describe, expect, test } from 'vitest';
import {
  deriveImportSessionId,
  deriveKxSessionIdCandidates,
  deriveLiveSessionId,
  deriveMemoryFileSessionId,
  extractKxSessionDirUri,
  extractKxSessionIdFromUri,
  sanitizeImportSessionPart,
} from './server-session-ids';

// The digests were computed with sha256sum.
describe('the live id', () => {
  test.each([
    ['antigravity', 'x', 'ag-x'],
    ['claude-code', ' 7f3c-ab ', 'cc-7f3c-ab'],
    [' Claude-Code ', 'abc def', 'cc-abc-def'],
    ['codebuddy', 'x', 'cb-x'],
    ['codex', 'a b', 'cx-a-b'],
    ['codex', 'cx-a b', 'cx-a b'],
    ['copilot', 'x', 'cp-x'],
    ['cursor', 'x', 'cu-x'],
    ['kimicode', 'x', 'kc-x'],
    ['qoder', 'x', 'qd-x'],
    ['mosk', '会话', 'mk---'],
    ['mosk-cli', '😀', 'cx---'],
    ['mosk-cn', 'x', 'mkcn-x'],
    ['zcode', 'x', 'zc-x'],
    ['opencode', 'ses/1', 'oc-ses/1'],
    ['pi', 'pi-1', 'pi-1'],
    ['hermes', 'a b', 'a b'],
    ['dsh', 'dsh-plain', 'dsh-plain'],
    ['dsh', 'a:b', 'dsh-a_b__b96a817b1f9f'],
    ['dsh-desktop', 'x. .', 'dsh-x_____4b85b4859e8e'],
    ['openclaw', 'ABCDEF12-3456-7890-ABCD-EF1234567890', 'abcdef12-3456-7890-abcd-ef1234567890'],
    ['openclaw', 'a*b', 'a*b'],
    ['openclaw', 'a/b', 'cdcc554245ed40bb733c713c806da1cf233a275afac2976e85dbf671a0ad4cf1'],
    ['workbuddy', 'x', undefined],
    ['hollowmere', 'x', undefined],
    ['my-agent', 'x', undefined],
    ['constructor', 'x', undefined],
    ['codex', ' \u3000\ufeff', undefined],
    ['codex', 'OPENCODE-DB://x', undefined],
  ])('of %s for %j is %j', (agentId, nativeId, id) =>
    expect(deriveLiveSessionId(agentId, nativeId)).toBe(id),
  );
});

describe('the import id', () => {
  test.each([
    ['claude', '  7f3c/ab:cd  ', 'import__claude_code__7f3c-ab-cd'],
    ['claude-code', 'x', 'import__claude_code__x'],
    ['dsh-desktop', 'x', 'import__dsh__x'],
    ['MOSK-CLI', 'x', 'import__mosk_cli__x'],
    ['workbuddy', 'x', 'import__workbuddy__x'],
    ['Foo-Bar', 'x y', 'import__foo_bar__x-y'],
    ['codex', '会话', 'import__codex__unknown'],
    ['hollowmere', 'x', undefined],
    ['opencode', 'opencode-db://x', undefined],
  ])('of %s for %j is %j', (agentId, nativeId, id) =>
    expect(deriveImportSessionId(agentId, nativeId)).toBe(id),
  );

  test.each([
    ['--a..b--', 'a..b'],
    ['a  b//c', 'a-b-c'],
    ['.-a@b_c-.', 'a@b_c'],
    ['...', 'unknown'],
  ])('has %j as %j', (part, sanitized) => expect(sanitizeImportSessionPart(part)).toBe(sanitized));
});

test('a memory file has one id, whatever stands around its path', () => {
  const id = 'import__memory_file__claude_code__a935f13b3a1bcec1';
  expect(deriveMemoryFileSessionId('claude-code', '/home/ada/.claude/CLAUDE.md')).toBe(id);
  expect(deriveMemoryFileSessionId('claude', ' /home/ada/.claude/CLAUDE.md\n')).toBe(id);
});

describe('a session is looked for', () => {
  test.each([
    [
      'under each id once',
      { agentId: 'codex', sessionId: 'ab' },
      ['cx-ab', 'import__codex__ab', 'codex-ab', 'ab'],
    ],
    [
      'under all spellings of an id',
      { agentId: 'codex', sessionId: 'a b' },
      ['cx-a-b', 'cx-a_b', 'import__codex__a-b', 'codex-a b', 'a b'],
    ],
    [
      'under the ids of older plug-ins',
      { agentId: 'MOSK-CLI', sessionId: 'x' },
      ['cx-x', 'import__mosk_cli__x', 'mk-x', 'mkcn-x', 'x'],
    ],
    [
      'under known ids first',
      { agentId: 'hermes', sessionId: 'x', remoteSessionId: ' r ', hollowmereKxSessionId: 'x' },
      ['r', 'x', 'import__hermes__x', 'hermes-x'],
    ],
    [
      'without its import',
      { agentId: 'claude-code', sessionId: 'abc def', includeImportId: false },
      ['cc-abc-def', 'abc def'],
    ],
    [
      'only under known ids when the harness keeps it',
      {
        agentId: 'hollowmere',
        sessionId: 'x',
        hollowmereKxSessionId: 'h',
        remoteSessionId: 'hollowmere-db://x',
      },
      ['h'],
    ],
  ])('%s', (_, session, ids) => expect(deriveKxSessionIdCandidates(session)).toEqual(ids));

  // The server knows sessions by these ids, so they can never change.
  const idsOfX = {
    'quorindale-cli': ['import__quorindale_cli__x', 'x'],
    hollowmere: [],
    'claude-code': ['cc-x', 'import__claude_code__x', 'x'],
    codex: ['cx-x', 'import__codex__x', 'codex-x', 'x'],
    antigravity: ['ag-x', 'import__antigravity__x', 'x'],
    cursor: ['cu-x', 'import__cursor__x', 'x'],
    mosk: ['mk-x', 'import__mosk__x', 'mkcn-x', 'x'],
    'mosk-cn': ['mkcn-x', 'import__mosk_cn__x', 'x'],
    'mosk-cli': ['cx-x', 'import__mosk_cli__x', 'mk-x', 'mkcn-x', 'x'],
    opencode: ['oc-x', 'import__opencode__x', 'x'],
    zcode: ['zc-x', 'import__zcode__x', 'x'],
    pi: ['pi-x', 'import__pi__x', 'x'],
    kimicode: ['kc-x', 'import__kimicode__x', 'x'],
    codebuddy: ['cb-x', 'import__codebuddy__x', 'x'],
    workbuddy: ['import__workbuddy__x', 'x'],
    qoder: ['qd-x', 'import__qoder__x', 'x'],
    copilot: ['cp-x', 'import__copilot__x', 'x'],
    dsh: ['dsh-x', 'import__dsh__x', 'x'],
    'dsh-desktop': ['dsh-x', 'import__dsh__x', 'x'],
    openclaw: ['x', 'import__openclaw__x'],
    hermes: ['x', 'import__hermes__x', 'hermes-x'],
  };
  test.each(Object.entries(idsOfX))('as one of %s', (agentId, ids) =>
    expect(deriveKxSessionIdCandidates({ agentId, sessionId: 'x' })).toEqual(ids),
  );
});

describe('the folder of a session', () => {
  test.each([
    ['halvet://user/u1/sessions/s1/history/archive_3/memory_diff.json', 'halvet://user/u1/sessions/s1', 's1'],
    [' halvet://~/sessions/s1// ', 'halvet://~/sessions/s1', 's1'],
    ['halvet://session/s2/messages', 'halvet://session/s2', 's2'],
    ['halvet://~/sessions/', undefined, undefined],
    ['halvet://~/resources/x', undefined, undefined],
    ['HALVET://session/s2', undefined, undefined],
    [undefined, undefined, undefined],
  ])('in %j', (uri, directory, id) => {
    expect(extractKxSessionDirUri(uri)).toBe(directory);
    expect(extractKxSessionIdFromUri(uri)).toBe(id);
  });
});

test('a server session leads back to its agent', () => {
  for (const [agentId, { name }] of Object.entries(AGENTS)) {
    const ids = [deriveMemoryFileSessionId(agentId, '/a.md'), deriveImportSessionId(agentId, 'a')];
    // Some plug-ins use the agent's own ids, which say nothing.
    const live = deriveLiveSessionId(agentId, 'a');
    if (live !== 'a') ids.push(live);
    const found = ids.filter((id) => id !== undefined).map(sessionOwnerOf);
    expect(found.every((owner) => owner?.agentNames.includes(name) || agentId === 'dsh-desktop')).toBe(true);
    expect(found[0]?.isMemoryFile).toBe(true);
  }
  expect(sessionOwnerOf('9f1c2d3e-conversation')).toBeUndefined();
});
