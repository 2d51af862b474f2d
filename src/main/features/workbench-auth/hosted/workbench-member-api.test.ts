import { fieldsOf } from '@shared/untyped-input';
import { expect, test } from 'vitest';
import {
  buildCloudConnectorUrl,
  fetchMemberLibrariesTree,
  type MemberCall,
  MemberRefusal,
} from './workbench-member-api';

const BROKEN = {};

const tree = (answers: Record<string, object>) => {
  const call: MemberCall = async (action) => {
    if (!answers[action]) throw new MemberRefusal('no access');
    if (answers[action] === BROKEN) throw new Error('HTTP 503');
    return fieldsOf(answers[action]);
  };
  return fetchMemberLibrariesTree(call);
};

test('libraries, spaces and users, with the default scope of the first library', async () => {
  const { libraries, defaultSelection } = await tree({
    ListQuorindaleCollections: {
      Collections: [
        { ResourceID: ' ' },
        { ResourceID: ' team ', Name: 'Team' },
        { ResourceID: 'own', Edition: 'personal' },
      ],
    },
    ListQuorindaleAccounts: {
      Accounts: [
        { QuorindaleAccountID: 's1' },
        { QuorindaleAccountID: 's2', AccountName: 'Two', IsDefault: true },
      ],
    },
    ListQuorindaleCollectionUser: { Users: [{ UserID: 5 }, { UserID: 'u1', UserName: 'Ann' }] },
  });
  const users = [{ id: 'u1', name: 'Ann' }];
  expect(libraries).toMatchObject([
    {
      id: 'team',
      name: 'Team',
      edition: 'enterprise',
      spaces: [{ id: 's1', name: 's1', users }, { id: 's2' }],
    },
    { id: 'own', edition: 'personal', spaces: [{ id: 'default', users: [{ id: 'default' }] }] },
  ]);
  expect(defaultSelection).toMatchObject({
    libraryId: 'team',
    spaceId: 's2',
    spaceName: 'Two',
    userId: 'u1',
  });
});

test('all libraries and spaces of a page are listed, in its order, with a few requests at a time', async () => {
  const ids = (prefix: string) => Array.from({ length: 30 }, (_, index) => `${prefix}${index}`);
  let running = 0;
  let mostAtOnce = 0;
  const { libraries, defaultSelection } = await fetchMemberLibrariesTree(async (action, payload) => {
    mostAtOnce = Math.max(mostAtOnce, ++running);
    // Later libraries answer first.
    const { ResourceID = '' } = payload as { ResourceID?: string };
    await new Promise((resolve) => setTimeout(resolve, 10 - Number(ResourceID.slice(1)) / 3));
    running--;
    if (action === 'ListQuorindaleCollections') {
      return { Collections: ids('l').map((id) => ({ ResourceID: id })) };
    }
    if (action === 'ListQuorindaleCollectionUser') return { Users: [{ UserID: 'ann' }] };
    return { Accounts: ids('s').map((id) => ({ QuorindaleAccountID: id, IsDefault: id === 's25' })) };
  });
  expect(libraries.map(({ id }) => id)).toEqual(ids('l'));
  expect(libraries[29]?.spaces.map(({ id }) => id)).toEqual(ids('s'));
  expect(defaultSelection).toMatchObject({ libraryId: 'l0', spaceId: 's25', userId: 'ann' });
  expect(mostAtOnce).toBe(8);
});

test('what can not be listed has one default entry; without libraries there is no scope', async () => {
  const { libraries } = await tree({ ListQuorindaleCollections: { Collections: [{ ResourceID: 'team' }] } });
  expect(libraries[0]?.spaces).toEqual([
    { id: 'default', name: 'default', users: [{ id: 'default', name: 'default' }] },
  ]);
  expect((await tree({ ListQuorindaleCollections: {} })).defaultSelection).toBeNull();
  await expect(tree({})).rejects.toThrow('no access');
  const Collections = [{ ResourceID: 'team' }];
  const unsure = tree({ ListQuorindaleCollections: { Collections }, ListQuorindaleAccounts: BROKEN });
  await expect(unsure).rejects.toThrow('HTTP 503');
});

test('the connector page without a scope', () => {
  const url = buildCloudConnectorUrl('git', null);
  expect(url).toBe('https://console.quorindale.example/?resource-import=git');
});
