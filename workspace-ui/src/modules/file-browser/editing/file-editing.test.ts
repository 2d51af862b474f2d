import { FakeTreeServer, ok } from '@workspace-ui/components/directory-tree/testing/fake-tree-server';
import { DocumentChangedError } from '@workspace-ui/components/file-preview/model/file-editing-capability';
import { expect, test, vi } from 'vitest';
import { createFileEditing } from './file-editing';

const PATH = 'resources/w/a.md';
const source = { path: `halvet://${PATH}`, fileName: 'a.md' };

function setUp(text: string, isWiki = false) {
  const server = new FakeTreeServer({ [PATH]: text });
  const onWikiStatus = vi.fn();
  const host = {
    client: server.client,
    uri: source.path,
    options: {},
    saveOptions: {},
    onOpenChange() {},
    onSaved() {},
    onWikiStatus,
  };
  const editing = createFileEditing(host, isWiki)!;
  const written = () => server.requests.flatMap(({ body }) => (body ? [body.content] : []));
  return { server, editing, onWikiStatus, written, load: () => editing.loadDocument!(source) };
}

test.each([
  ['an unchanged file', 'a\r\n', 'a\n', []],
  ['mixed line breaks', 'a\r\nb\n', 'a\nb\nc', ['a\r\nb\nc']],
])('saving %s', async (_, stored, draft, expected) => {
  const { editing, load, written } = setUp(stored);
  await load();
  await editing.save(draft);
  expect(written()).toEqual(expected);
});

test('a real replacement character in a UTF-8 file can be edited', async () => {
  const { server, load } = setUp('a\uFFFD');
  server.intercept = (path) => (path === 'content/download' ? new Response('a\uFFFD') : undefined);
  expect(await load()).toMatchObject({ content: 'a\uFFFD' });
});

test('a wiki save keeps an unclosed last conflict block, and reports the index task', async () => {
  const block = '<!-- CONFLICTS_CONTENT\n[{"id": "cut off';
  const { server, editing, load, written, onWikiStatus } = setUp(`Old\n\n${block}`, true);
  server.intercept = (path) =>
    path === 'content/write' ? ok({ vector_status: 'queued', task_id: 't1' }) : undefined;
  const { content } = await load();
  await editing.save(content.replace('Old', 'New'));
  expect(written()).toEqual([`New\n\n${block}`]);
  expect(onWikiStatus.mock.calls).toEqual([['saving'], ['success', 't1']]);
});

test('a wiki save keeps the first conflict records that came meanwhile, and the CR LFs', async () => {
  const { server, editing, load, written } = setUp('Old\r\n', true);
  const { content } = await load();
  server.files.set(PATH, 'Old\r\n\r\n<!-- CONFLICTS_CONTENT {} -->\r\n');
  await editing.save(`${content}New`);
  expect(written()).toEqual([`Old\r\nNew\r\n<!-- QUORINDALE_WIKI_BODY_SEPARATOR v1 -->`]);
});

test.each(['save', 'repair'])(
  "a %s doesn't write over a wiki page with another text by now",
  async (kind) => {
    const { server, editing, load, written } = setUp('Old', true);
    if (kind === 'repair') editing.prepareDirectoryRepair?.();
    await load();
    server.files.set(PATH, 'Theirs');
    await expect(editing.save('Mine')).rejects.toThrow('文件已更新');
    expect(written()).toEqual([]);
  },
);

test.each([false, true])(
  'a text that was sent counts as loaded (wiki: %s), another one does not',
  async (isWiki) => {
    const { server, editing, load, written } = setUp('Old', isWiki);
    await load();
    server.files.set(PATH, 'Sent');
    await editing.save('Sent and more', { sent: ['Sent'] });
    server.files.set(PATH, 'Theirs');
    await expect(editing.save('Mine', { sent: ['Sent'] })).rejects.toBeInstanceOf(DocumentChangedError);
    expect(written()).toEqual(['Sent and more']);
  },
);

test('a save that the user stops before the write sends nothing', async () => {
  const { server, editing, load, written } = setUp('a');
  await load();
  const stop = new AbortController();
  server.intercept = () => void stop.abort();
  await expect(editing.save('b', { signal: stop.signal })).rejects.toMatchObject({ name: 'AbortError' });
  expect(written()).toEqual([]);
});

test('an empty answer to the write is no success', async () => {
  const { server, editing, load } = setUp('a');
  await load();
  server.intercept = (path) => (path === 'content/write' ? new Response('') : undefined);
  await expect(editing.save('b')).rejects.toThrow('服务器没有确认该请求');
});

test('cancelling ends a load that is still waiting', async () => {
  const { editing, load } = setUp('a');
  const loading = load();
  editing.onCancel?.('');
  await expect(loading).rejects.toMatchObject({ name: 'AbortError' });
});
