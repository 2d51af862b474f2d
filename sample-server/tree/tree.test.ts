/*
 * Checks address resolution, the server-owned parts of texts, conflict settling and access rights.
 * The access test runs `plant`, `AccessRights` and `UserFiles` together on one tree, and its last
 * step replaces a list that the earlier expectations depend on.
 */
import { expect, test } from 'vitest';
import { AccessRights } from './access';
import { plant } from './plant';
import { keepServerParts, settleConflicts } from './server-parts';
import { Tree } from './tree';
import { UserFiles } from './user-files';

const SEPARATOR = '\n<!-- QUORINDALE_WIKI_BODY_SEPARATOR v1 -->';
const conflict = (state: string, match_text = 'low tide') =>
  `{"match_text":"${match_text}","state":"${state}","begin_time":5,"fix_time":null,"resolution_basis":""}`;
const blocks = `\n<!-- CONFLICTS_CONTENT ${conflict('unfixed')} -->`;
const fields = '\n\n<!-- MEMORY_FIELDS {"version":2} -->\n';

test.each([
  ['a name as it is', 'halvet://resources/a b.md', 'halvet://resources/a b.md'],
  ['an encoded name', 'halvet://resources/a%20b.md', 'halvet://resources/a b.md'],
  ['a name that looks encoded', 'halvet://resources/100%25.md', 'halvet://resources/100%25.md'],
  ['an encoded slash', 'halvet://resources/a%2Fb.md', 'halvet://resources/a%2Fb.md'],
  ['the home alias', 'halvet://~/x/', 'halvet://user/mei/x'],
  ['the root', 'halvet://', 'halvet://'],
])('%s is found under its canonical address', (_, sent, address) => {
  const tree = new Tree();
  tree.write('halvet://resources/a b.md', '');
  // This file must exist under its literal name, since `locate` prefers an existing child to the
  // decoded form.
  tree.write('halvet://resources/100%25.md', '');
  expect(tree.locate(sent, 'mei')).toBe(address);
});

test.each([
  ['a memory keeps its fields', '/memories/a.md', `old${fields}`, 'new', `new${fields}`],
  ['another file keeps nothing', '/resources/a.md', `old${fields}`, 'new', 'new'],
  [
    'a wiki page keeps its conflicts',
    '/wiki/a.md',
    `old${SEPARATOR}${blocks}`,
    `new${SEPARATOR}`,
    `new${SEPARATOR}${blocks}`,
  ],
  [
    'conflicts that were sent replace the old',
    '/wiki/a.md',
    `old${SEPARATOR}${blocks}`,
    `new${SEPARATOR}\n<!-- CONFLICTS_CONTENT {} -->`,
    `new${SEPARATOR}\n<!-- CONFLICTS_CONTENT {} -->`,
  ],
])('When a text is replaced, %s', (_, address, stored, sent, kept) => {
  // Conflict blocks are restored only when the sent text ends in the separator. In the last case
  // it ends in a block of its own, so it is returned unchanged.
  expect(keepServerParts(address, stored, sent)).toBe(kept);
});

test('Only a conflict whose passage is gone is settled by an edit', () => {
  const page = `# Tides\n\nhigh tide${SEPARATOR}\n<!-- CONFLICTS_CONTENT ${conflict('unfixed')}, ${conflict('unfixed', 'high tide')} -->`;
  // The body still contains "high tide" but not "low tide", so just the first record gets the fix
  // time, the larger of 9 and 5. The pattern relies on the key order, which survives because
  // existing keys are overwritten in place.
  const states = settleConflicts(page, 9).match(/"state":"\w+","begin_time":5,"fix_time":\w+/g);
  expect(states).toEqual([
    '"state":"fixed","begin_time":5,"fix_time":9',
    '"state":"unfixed","begin_time":5,"fix_time":null',
  ]);
});

test('Rights hold for what lies below, and a container opens only what is granted in it', () => {
  const tree = new Tree();
  const rights = new AccessRights({ crew: ['mei'] });
  const seeds = [
    { uri: 'halvet://resources/rules/', access: 'read' },
    { uri: 'halvet://resources/partners/', access: 'container' },
    { uri: 'halvet://resources/partners/bank/', access: 'denied' },
    { uri: 'halvet://resources/partners/ferry/a.md' },
    { uri: 'halvet://resources/rules/a.md' },
  ].map((seed) => ({ content: '', ...seed }));
  plant(tree, rights, seeds, 'mei');
  const accesses = ['rules/a.md', 'partners', 'partners/bank', 'partners/ferry/a.md'].map((path) =>
    rights.of(`halvet://resources/${path}`, 'mei'),
  );
  // `partners` lists the keeper alone, but its unseeded child `ferry` received `manage` for
  // everyone, which makes `partners` a container for mei. `bank` has its own access and nothing
  // open below it, so it stays denied.
  expect(accesses).toEqual(['read', 'container', 'denied', 'manage']);
  const files = new UserFiles(tree, rights, 'mei');
  expect(() => files.write('halvet://resources/rules/a.md', '')).toThrow('No write access');
  // Access is checked before the node's kind, so a directory is refused here for lack of rights.
  expect(() => files.text('halvet://resources/partners/bank')).toThrow('No read access');

  const entries = [{ principal: 'group:crew', level: 'write' as const }];
  rights.lists.set('halvet://resources/rules', { restricted: false, entries });
  // The list no longer restricts, so `manage` for everyone comes down from the resources root. The
  // strongest matching entry counts, and the crew's `write` doesn't lower it.
  expect(rights.of('halvet://resources/rules/a.md', 'mei')).toBe('manage');
});
