import {
  type AclEntry,
  type AclLevel,
  type AclReport,
  carriesAcl,
  parseAclReport,
} from '@workspace-ui/server/acl-report';
import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { loadResourcePermission } from './acl-requests';
import { nonRedundantDirectEntries, planAclEdit } from './plan-acl-change';

const URI = 'halvet://resources/a';
const grants = (levels: Record<string, AclLevel>): AclEntry[] =>
  Object.entries(levels).map(([id, level]) => ({ principal: `user:${id}`, level }));
const REPORT: AclReport = {
  uri: URI,
  acl_mode: 'inherit',
  inherited_entries: grants({ alice: 'read' }),
  direct_entries: grants({ bob: 'write' }),
  effective_entries: grants({ alice: 'read', bob: 'write' }),
};

test.each<[string, Record<string, AclLevel>, string, Record<string, AclLevel>]>([
  ['adding', { alice: 'read', bob: 'write', eve: 'read' }, 'inherit', { bob: 'write', eve: 'read' }],
  ['raising', { alice: 'write', bob: 'write' }, 'inherit', { alice: 'write', bob: 'write' }],
  ['lowering', { alice: 'read', bob: 'read' }, 'restricted', { alice: 'read', bob: 'read' }],
  ['removing', { bob: 'write' }, 'restricted', { bob: 'write' }],
])('%s a grant of an inheriting node', (_, edited, mode, saved) => {
  expect(planAclEdit({ shown: REPORT, wanted: grants(edited) }, REPORT)).toEqual({
    mode,
    entries: grants(saved),
    needsConfirmation: mode === 'restricted',
  });
});

test.each<[string, Record<string, AclLevel> | undefined, Record<string, AclLevel>, object | undefined]>([
  [
    'a grant that came meanwhile',
    { alice: 'read', bob: 'manage' },
    { bob: 'write', eve: 'write' },
    { mode: 'inherit', entries: grants({ bob: 'manage', eve: 'write' }) },
  ],
  ['a change of the same grant', { alice: 'read', bob: 'manage' }, { bob: 'read' }, undefined],
  [
    'a grant that came while the user restores the inheritance',
    undefined,
    { bob: 'write', eve: 'write' },
    { mode: 'inherit', entries: grants({ eve: 'write' }) },
  ],
])("an edit doesn't undo %s", (_, wanted, direct, expected) => {
  const effective = grants({ alice: 'read', ...direct });
  const stored = { ...REPORT, direct_entries: grants(direct), effective_entries: effective };
  const plan = planAclEdit({ shown: REPORT, wanted: wanted && grants(wanted) }, stored);
  if (expected) expect(plan).toMatchObject(expected);
  else expect(plan).toBeUndefined();
});

test('restoring the inheritance lists only the grants that all users don’t inherit', () => {
  const report = {
    ...REPORT,
    inherited_entries: grants({ '*': 'read' }),
    direct_entries: grants({ bob: 'write', eve: 'read' }),
  };
  expect(nonRedundantDirectEntries(report)).toEqual(grants({ bob: 'write' }));
});

test.each([
  [{ uri: `${URI}/` }, 'Invalid ACL report'],
  [{ direct_entries: null }, 'Invalid ACL entries'],
  [{ direct_entries: [{ principal: 'group:*', level: 'read' }] }, 'Invalid ACL entry'],
])('a report with %j is refused', (changes, message) => {
  expect(() => parseAclReport({ ...REPORT, ...changes }, URI)).toThrow(message);
});

test('only plain paths below the shared resources carry an access list', () => {
  expect(
    [URI, `${URI}/`, `${URI}/../b`, 'halvet://resources', 'halvet://~/resources/a'].filter(carriesAcl),
  ).toEqual([URI]);
});

test.each([
  [{ access: 'write' }, true, 'write'],
  [{ access: 'container' }, true, undefined],
  [{}, true, 'manage'],
  [{}, false, 'write'],
])('the level for the stat %j, when the list may be read: %s', async (stat, mayRead, expected) => {
  const { client } = scriptedClient(({ path }) =>
    path === '/fs/stat' ? stat : mayRead ? REPORT : refusal(403, 'PERMISSION_DENIED'),
  );
  expect(await loadResourcePermission(URI, { client, requestOptions: {} })).toBe(expected);
});
