/*
 * Runs `checkCardAnswer` against a scripted server that answers from a small fixed tree. The first
 * table covers single answers by card type, and the second covers overlap between a target and a
 * source in different spellings. Both tables expect a problem code, or `undefined` for an accepted
 * answer.
 */
import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { checkCardAnswer } from './answer-checks';

/**
 * The access values differ in letter case on purpose of coverage: `READ` on the handbook must
 * still make a target below it read-only.
 */
const TREE: Record<string, object> = {
  'halvet://resources': { isDir: true, access: 'write' },
  'halvet://resources/handbook': { isDir: true, access: 'READ' },
  'halvet://resources/a.md': { isDir: false, access: 'write' },
  'halvet://resources/team': { isDir: true, access: 'container' },
  'halvet://user/u/resources/docs': { isDir: true, access: 'manage' },
  'halvet://system/s/SKILL.md': { isDir: false, access: 'read' },
};

const { client } = scriptedClient(({ query }) => {
  // The server knows the user behind `~` and answers with the spelled-out URI, which the overlap
  // cases without a user id depend on.
  const uri = query.uri!.replace('halvet://~', 'halvet://user/u');
  if (uri.endsWith('secret')) return refusal(403, 'PERMISSION_DENIED');
  // A successful response that is not a stat record must count as a failed check, not as a missing
  // directory.
  if (uri.endsWith('page')) return new Response('<html></html>');
  return TREE[uri] ? { ...TREE[uri], uri } : refusal(404, 'NOT_FOUND');
});
const server = { client, options: {} };

test.each([
  ['target', 'halvet://resources/new/deeper', undefined],
  ['target', 'halvet://resources/handbook/new', 'targetReadOnly'],
  ['target', 'halvet://resources/secret', 'targetReadOnly'],
  ['target', 'halvet://resources/a.md', 'targetNotDirectory'],
  ['target', 'halvet://resources/page', 'targetCheckFailed'],
  ['target', 'halvet://nowhere/new', 'targetCheckFailed'],
  ['target', 'halvet://resources/', 'targetNamespaceRoot'],
  ['source', 'halvet://resources/handbook', undefined],
  ['source', 'halvet://resources/handbook\nhalvet://resources/a.md', 'sourceCheckFailed'],
  ['source', 'halvet://resources/team', 'sourceCheckFailed'],
  ['source', 'halvet://system/s', 'uriInvalid'],
  ['skill', 'halvet://system/s/SKILL.md', undefined],
  ['skill', 'halvet://resources/a.md', 'skillCheckFailed'],
  ['name', ' ', 'required'],
  ['name', '-wiki', 'nameInvalid'],
  ['instruction', '', undefined],
])('the %s %j', async (type, text, code) => {
  // The source list is empty, so no case in this table can end in `targetOverlap`.
  expect(await checkCardAnswer(`compile_${type}`, text, { server, sources: [] })).toBe(code);
});

test.each([
  ['halvet://~/resources/docs/out', 'halvet://user/u/resources/docs', 'targetOverlap'],
  ['halvet://user/u/resources/docs/out', 'halvet://~/resources/docs', 'targetOverlap'],
  ['halvet://resources/%E6%96%87', 'halvet://resources/文/in', 'targetOverlap'],
  ['halvet://resources/docs2', 'halvet://resources/docs', undefined],
])('the target %s against the source %s, with and without a user id', async (target, source, code) => {
  // With `u` the alias can be resolved locally; without an id the same result has to come from the
  // server's spelling.
  for (const userId of ['u', undefined]) {
    expect(await checkCardAnswer('compile_target', target, { server, sources: [source], userId })).toBe(code);
  }
});
