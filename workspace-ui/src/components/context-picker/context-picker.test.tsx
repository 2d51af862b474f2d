/*
 * Tests the picker from its helpers up to the whole dialog. The first tests call the search
 * patterns, the result tree, the selection hook and the directory checks directly. The later ones
 * render the dialog against a scripted client or a fake tree server, act as a user would, and
 * check what is shown, requested or confirmed.
 */
import { act, fireEvent, renderHook, screen } from '@testing-library/react';
import { createChildDirectory } from '@workspace-ui/compile/directory-checks';
import { FakeTreeServer } from '@workspace-ui/components/directory-tree/testing/fake-tree-server';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test, vi } from 'vitest';
import { ContextTreePickerDialog } from './compile/context-tree-picker-dialog';
import { directoryCheckMessage, explainCreateFailure } from './compile/directory-permission';
import { interactionTexts } from './compile/interaction-texts';
import { caseInsensitiveGlob, skillSearchRequests } from './references/search-context-files';
import { buildSearchTreeRows } from './references/search-tree-rows';
import { useReferenceSelection } from './references/use-reference-selection';

const RESOURCES = 'halvet://resources';

// `*` is put into a set so that it stands for itself. `ß` stays as it is because its capital is
// the two letters `SS`, which a character set can't hold.
test('typed text is searched literally, in any letter case', () => {
  expect(caseInsensitiveGlob('a*/文 1ß')).toBe('**/*[aA][*]/文 1ß*');
});

// `sk` is part of `skill.md`, so it may be the start of the file name, and each of the three skill
// roots is asked for all its skills. In the second case the root is cut off and `t/sk` remains:
// either a skill starting with `sk` under `t`, or the file inside a skill ending in `t`. The third
// address lies under no skill root, so nothing is requested.
test.each([
  ['sk', Array(3).fill('**/SKILL.md')],
  ['halvet://user/u/skills/t/sk', ['**/*[tT]/[sS][kK]*/SKILL.md', '**/*[tT]*/SKILL.md']],
  ['halvet://resources/a', []],
])('the skill search for %s', (text, patterns) => {
  expect(skillSearchRequests(text).map(({ pattern }) => pattern)).toEqual(patterns);
});

// `resources` appears only as a parent and can't be chosen, while `a` is a match itself and can.
// The hidden path is left out, and the denied entry is shown but not selectable.
test('matches form a tree in which only they can be chosen', () => {
  const rows = buildSearchTreeRows([
    { uri: `${RESOURCES}/a/x.md`, isDir: false },
    { uri: `${RESOURCES}/.hidden/y.md`, isDir: false },
    { uri: `${RESOURCES}/b`, isDir: false, access: 'denied' },
    { uri: `${RESOURCES}/a`, isDir: true },
  ]);
  // An undefined `selectable` leaves the row open to choice; only false closes it.
  expect(rows.map(({ name, type, selectable }) => [name, type, selectable])).toEqual([
    ['resources', 'directory', false],
    ['a', 'directory', undefined],
    ['x.md', 'file', undefined],
    ['b', 'file', false],
  ]);
});

// `a` is removed and added again after the clearing was prepared, so it counts as new and stays.
// `b` was there the whole time and goes.
test('a prepared clearing spares a reference that was added again', () => {
  const [a, b] = [{ uri: 'a' }, { uri: 'b' }];
  const { result } = renderHook(() => useReferenceSelection('scope'));
  act(() => result.current.onChange([a, b]));
  const clear = result.current.prepareReferenceClear([a, b]);
  act(() => result.current.onChange([b]));
  act(() => result.current.onChange([b, a]));
  act(clear);
  expect(result.current.selected).toEqual([a]);
});

// The first case fails on the access that the lookup reports, the second on the name. Only the
// third needs the 409 that the client gives to any request other than the lookup.
test.each([
  ['read', 'new', '此目录不可写，请选择其他目录'],
  ['write', '../up', '请输入单个目录名称，不能包含路径分隔符、URL 保留字符或首尾空格'],
  ['write', 'taken', '同名目录已存在，请更换目录名称'],
])('with %s access, the directory %s is not created', async (access, name, message) => {
  const { client } = scriptedClient(({ path }) =>
    path === '/fs/stat' ? { isDir: true, access } : refusal(409, 'CONFLICT'),
  );
  const error = await createChildDirectory(client, RESOURCES, name).catch((failure) =>
    explainCreateFailure(failure, undefined),
  );
  expect(directoryCheckMessage(error, interactionTexts())).toBe(message);
});

// The address is escaped in the selection but plain in the request: `100%25%20%231` is sent as
// `100% #1`. The confirmed address is escaped again, so `my out` ends in `my%20out`.
test('a directory created from the target picker becomes its selection', async () => {
  const { fetch, requests } = scriptedClient(({ path }) => (path === '/fs/ls' ? [] : { isDir: true }));
  const onConfirm = vi.fn();
  const initial = [{ uri: `${RESOURCES}/100%25%20%231` }];
  renderInProvider(
    <ContextTreePickerDialog mode="target" initial={initial} onConfirm={onConfirm} onCancel={() => {}} />,
    { fetch },
  );
  // A click on a disabled button does nothing, so each press first waits until the button is
  // enabled.
  const pressWhenEnabled = async (name: string) => {
    const button = await screen.findByRole<HTMLButtonElement>('button', { name });
    await expect.poll(() => button.disabled).toBe(false);
    fireEvent.click(button);
  };
  await pressWhenEnabled('新建子目录');
  fireEvent.change(await screen.findByRole('textbox', { name: '目录名称' }), { target: { value: 'my out' } });
  for (const name of ['创建并选择', '确定']) await pressWhenEnabled(name);
  const created = requests.find(({ path }) => path === '/fs/mkdir');
  expect(created?.body).toEqual({ uri: `${RESOURCES}/100% #1/my out` });
  const uri = `${RESOURCES}/100%25%20%231/my%20out`;
  expect(onConfirm).toHaveBeenCalledWith([{ uri, name: 'my out', type: 'directory' }]);
});

test('a search that the server has cut off says that more exists', async () => {
  // These are exactly as many matches as `searchContextFiles` asks for with its `node_limit` of
  // 100, so the list may be incomplete.
  const matches = Array.from({ length: 100 }, (_, index) => `${RESOURCES}/team-${index}/`);
  const { fetch } = scriptedClient(({ path }) => (path === '/search/glob' ? { matches } : []));
  renderInProvider(
    <ContextTreePickerDialog mode="source" initial={[]} onConfirm={() => {}} onCancel={() => {}} />,
    { fetch },
  );
  fireEvent.change(await screen.findByRole('searchbox'), { target: { value: 'team' } });
  await screen.findByText(/^还有更多结果/);
});

// `last` comes after 450 files in the same folder, so the first page doesn't contain it.
test('the picker opens folders and loads further pages until the chosen directory is there', async () => {
  const names = Array.from({ length: 450 }, (_, index) => String(index).padStart(3, '0'));
  const server = new FakeTreeServer([
    ...names.map((name) => `resources/a/${name}.md`),
    'resources/a/last/b.md',
  ]);
  const initial = [{ uri: `${RESOURCES}/a/last` }];
  renderInProvider(
    <ContextTreePickerDialog mode="source" initial={initial} onConfirm={() => {}} onCancel={() => {}} />,
    { fetch: server.fetch },
  );
  await screen.findByRole('treeitem', { name: 'last', selected: true });
  // Listings of the parent folders are left out; only the pages of `a` count.
  const pages = server.queries('fs/ls').filter(({ uri }) => uri === `${RESOURCES}/a`);
  expect(pages.map(({ offset }) => offset)).toEqual(['0', '199', '399']);
});
