/*
 * Checks which URIs are refused as compile targets, and which typed URIs survive normalisation.
 */
import { expect, test } from 'vitest';
import { normalizeHalvetUri, targetUriProblem } from './uri-rules';

test.each([
  ['halvet://resources', 'targetNamespaceRoot'],
  ['halvet://user/u/peers/p/memories', 'targetNamespaceRoot'],
  ['halvet://agent/skills', undefined],
  ['halvet://agent/skills/a', 'targetSkillNamespace'],
  ['halvet://SYSTEM/a', 'targetReadOnly'],
])('%s as a target', (uri, problem) => expect(targetUriProblem(uri)).toBe(problem));

// One trailing slash is dropped, so `a/` becomes `a`, but `a//` still ends in an empty segment and
// is refused. Encoded slashes and dots are judged after decoding.
test('a URI that could name another place is refused', () => {
  const uris = ['a/', 'a//', 'a%2Fb', 'a/%2e%2e', 'a b', 'a%', ''].map((path) =>
    normalizeHalvetUri(`halvet://${path}`),
  );
  expect(uris.filter(Boolean)).toEqual(['halvet://a']);
});
