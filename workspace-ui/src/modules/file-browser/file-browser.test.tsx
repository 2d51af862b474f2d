import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { OFFLINE_PRODUCT } from '@workspace-ui/components/agent-connect/testing/guide-fixtures';
import { FakeTreeServer, ok } from '@workspace-ui/components/directory-tree/testing/fake-tree-server';
import type { FilePreviewProps } from '@workspace-ui/components/file-preview/file-preview-props';
import type { PreviewActionContext } from '@workspace-ui/components/file-preview/model/preview-action';
import type { FilePreviewTab } from '@workspace-ui/components/file-preview/model/preview-tab';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { refusal } from '@workspace-ui/testing/scripted-client';
import { createRef, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { FileBrowser } from './file-browser';
import type { FileBrowserHandle, FileBrowserProps } from './state/file-browser-props';

// The real panel is tested in the browser. This one shows which text the browser hands to it.
vi.mock('@workspace-ui/components/file-preview/file-preview', () => ({
  // Shows the first tab alone: a file by its content, a directory by its active level, and no tab
  // as an empty output. An `output` element has the implicit role `status`, by which one of the
  // tests finds it.
  FilePreview: ({ tabs: [tab] }: FilePreviewProps) => (
    <>
      <output>
        {tab?.kind === 'file'
          ? `text: ${tab.source.content}`
          : tab?.kind === 'directory' && `level: ${tab.activeLevelKey}`}
      </output>
      <menu>{tab?.kind === 'file' && actionLabels(tab).join()}</menu>
    </>
  ),
}));

/**
 * Actions may be a list or a function of the context, and may be grouped in nested lists, hence
 * `flat`. The context is cast because it holds nothing but `source`.
 */
function actionLabels({ actions = [], source }: FilePreviewTab): string[] {
  const list = typeof actions === 'function' ? actions({ source } as PreviewActionContext) : actions;
  return list.flat().map(({ label }) => label);
}

const at = (path: string) => `halvet://resources/${path}`;
/**
 * Undefined while no row is selected. The query throws if several rows are, so it also guards the
 * single selection.
 */
const selectedRow = () => screen.queryByRole('treeitem', { selected: true })?.textContent;

/**
 * Lets a test act as the host from outside React. `reported` holds what the browser announced, in
 * order, and `navigate` is filled in when `EchoingHost` renders.
 */
interface Host {
  reported: string[];
  navigate(uri: string): void;
}

/** Controls the browser and echoes every URI, as the workspace page does. */
function EchoingHost({ host, browser }: { host: Host; browser: FileBrowserProps }) {
  // Null still means controlled, with nothing open yet.
  const [uri, setUri] = useState<string | null>(null);
  // Sets the URI without adding to `reported`, so that list tells the browser's own moves from the
  // host's.
  host.navigate = (next) => act(() => setUri(next));
  const echo = (next: string) => {
    host.reported.push(next);
    setUri(next);
  };
  // The test's props come last and can replace the root, the URI or the callback.
  return <FileBrowser rootUri="halvet://resources" uri={uri} onUriChange={echo} {...browser} />;
}

/**
 * The default server holds two files at the root and one two levels down, enough to tell a
 * revealed path from a merely selected row.
 */
function mountBrowser(
  props: FileBrowserProps = {},
  server = new FakeTreeServer(['a.md', 'b.md', 'deep/er/c.md'].map((path) => `resources/${path}`)),
) {
  const handle = createRef<FileBrowserHandle>();
  // Does nothing until the first render replaces it.
  const host: Host = { reported: [], navigate() {} };
  renderInProvider(<EchoingHost host={host} browser={{ ref: handle, ...props }} />, { fetch: server.fetch });
  // An `act` around the whole call would hold back the render that the call waits for.
  const open = async (uri: string) => {
    // Undefined stands for "not settled yet". A refused resource gives false, which ends the wait
    // as well.
    let result: boolean | undefined;
    void handle.current!.openResource(uri).then((value) => (result = value));
    await waitFor(() => expect(result).toBeDefined());
    return result;
  };
  return { server, handle, host, open };
}

test("the host's echo of a URI reveals nothing, but its own navigation does", async () => {
  const { server, host } = mountBrowser();
  fireEvent.click(await screen.findByText('deep'));
  await screen.findByText('er');
  await screen.findByText('level: l0');
  // One listing for the root and one for the clicked directory. The wait for `level: l0` above
  // makes sure that the echo has already gone through the preview.
  expect(server.queries('fs/ls').map(({ uri }) => uri)).toEqual(['halvet://resources', at('deep')]);

  // The file's parent directories aren't all expanded yet, so its row can be selected only after
  // the tree has been opened down to it.
  host.navigate(at('deep/er/c.md'));
  await waitFor(() => expect(selectedRow()).toBe('c.md'));
  expect(host.reported).toEqual([at('deep')]);
});

test('of two clicks that wait for the leave question, only the latest counts', async () => {
  // Holds the resolver of each leave question in the order asked: 0 for the first click on `a.md`,
  // 1 for `b.md`, 2 for the last click.
  const answers: ((mayLeave: boolean) => void)[] = [];
  const { host } = mountBrowser({
    confirmResourceLeave: () => new Promise((answer) => answers.push(answer)),
  });
  fireEvent.click(await screen.findByText('a.md'));
  fireEvent.click(screen.getByText('b.md'));
  // The newer question is answered first. The older one then gets a yes too, which must not move
  // the browser back to `a.md`.
  await act(async () => answers[1]?.(true));
  await act(async () => answers[0]?.(true));
  fireEvent.click(screen.getByText('a.md'));
  // A refusal of the latest question leaves `b.md` current, so no second URI is reported.
  await act(async () => answers[2]?.(false));
  expect(host.reported).toEqual([at('b.md')]);
});

test("a late answer for the file before doesn't replace the current one", async () => {
  const { server } = mountBrowser();
  // Replaced by the resolver of the held request once `a.md` is read.
  let release = () => {};
  server.intercept = (path, { uri }) =>
    path === 'content/read' && uri === at('a.md')
      ? new Promise((resolve) => (release = () => resolve(ok('late'))))
      : undefined;
  fireEvent.click(await screen.findByText('a.md'));
  // Without this wait the second click could come before the read of `a.md`, and `release` would
  // still do nothing.
  await waitFor(() => expect(server.queries('content/read')).toHaveLength(1));
  fireEvent.click(screen.getByText('b.md'));
  await screen.findByText('text: resources/b.md');
  await act(async () => release());
  expect(screen.getByRole('status').textContent).toBe('text: resources/b.md');
});

test('the handle opens a resource right after mounting, reads it once, and refuses one outside the root', async () => {
  const { server, host, open } = mountBrowser();
  // Called without waiting for a tree row, so the opening has to cope with a tree that is still
  // loading.
  expect(await open(at('deep/er/c.md'))).toBe(true);
  await screen.findByText('text: resources/deep/er/c.md');
  expect(server.queries('content/read')).toHaveLength(1);
  expect(await open('halvet://agent/x.md')).toBe(false);
  expect(host.reported).toEqual([at('deep/er/c.md')]);
});

test('an overview file opens as its directory, on that level', async () => {
  const { open } = mountBrowser();
  // The level tells the two ways in apart: the overview file leads to `l1`, whereas a click on a
  // directory row shows `l0`.
  expect(await open(at('deep/.overview.md'))).toBe(true);
  await screen.findByText('level: l1');
  expect(selectedRow()).toBe('deep');
});

test.each([
  [404, 'NOT_FOUND', '此文件或目录不存在'],
  [500, 'INTERNAL', '此文件或目录加载失败'],
])('a read that fails with %d is shown in place, and can be retried', async (status, code, message) => {
  const onPreviewError = vi.fn();
  const { server } = mountBrowser({ onPreviewError });
  // Refuses the reading of content alone, so the tree still lists the file to click.
  server.intercept = (path) => (path === 'content/read' ? refusal(status, code) : undefined);
  fireEvent.click(await screen.findByText('a.md'));
  await screen.findByText(message);
  // The renders between the failure and its message must not report it again.
  expect(onPreviewError).toHaveBeenCalledOnce();
  // The server has to recover before the retry, which sends a new read.
  server.intercept = () => undefined;
  fireEvent.click(screen.getByText('重试'));
  await screen.findByText('text: resources/a.md');
});

test.each([
  ['may be written to', false, '复制内容,下载,删除'],
  ['is read-only', true, '复制内容,下载'],
])('the menu of a file in a browser that %s', async (_, readOnly, labels) => {
  mountBrowser({ readOnly });
  fireEvent.click(await screen.findByText('a.md'));
  await screen.findByText('text: resources/a.md');
  // The labels are joined in order, so this checks the sequence too. Read-only mode drops the
  // delete action and keeps the others.
  expect(document.querySelector('menu')?.textContent).toBe(labels);
});

test('a denied node is not read', async () => {
  const server = new FakeTreeServer([]);
  // The listing itself carries the denial, so the browser can know of it before any read.
  server.intercept = (path) =>
    path === 'fs/ls' ? ok([{ uri: at('secret.md'), access: 'denied' }]) : undefined;
  const { host } = mountBrowser({}, server);
  await screen.findByText('secret.md');
  // Goes through the host, so the denial has to hold for a URI from outside and not just for a
  // click.
  host.navigate(at('secret.md'));
  await screen.findByText('无权查看此节点。');
  expect(server.queries('content/read')).toEqual([]);
});

test('asking for a pack again, or closing the dialog, ends the question without a file', async () => {
  const { handle } = mountBrowser();
  await screen.findByText('a.md');
  await expect(handle.current!.choosePackFile('halvet://agent')).rejects.toThrow(
    'supported resource directory',
  );
  // The second request ends the first, and the close button ends the second. Both promises resolve
  // to undefined instead of rejecting, so a host needs no error handling for a cancelled choice.
  const first = handle.current!.choosePackFile('halvet:///');
  const second = handle.current!.choosePackFile(at('deep/'));
  // The dialog names the directory without the trailing slash it was given.
  await screen.findByText(at('deep'));
  fireEvent.click(screen.getByRole('button', { name: '关闭' }));
  expect(await act(() => Promise.all([first, second]))).toEqual([undefined, undefined]);
  expect(screen.queryByRole('dialog')).toBeNull();
});

test("the connect button opens the host's guide in a drawer", async () => {
  const agentConnect = { product: OFFLINE_PRODUCT, apiKey: 'key', agentPanelPlaceholder: <p>Guide</p> };
  // Returning false from the wrapper removes the import button altogether.
  mountBrowser({ agentConnect, renderImportResources: () => false });
  expect([screen.queryByText('Guide'), screen.queryByText('导入资源')]).toEqual([null, null]);
  fireEvent.click(screen.getByText('连接 Agent'));
  await screen.findByText('Guide', {}, { timeout: 15_000 });
});

test('the Tab key stops at the dashboard button of one row only, however many pages a wiki has', async () => {
  const server = new FakeTreeServer([]);
  const wiki = (name: string) => ({ uri: at(name), isDir: true, tags: ['compile_target=true'] });
  // Each listing gives the same three directories, whose tag makes them wikis with a dashboard
  // button.
  server.intercept = (path) => (path === 'fs/ls' ? ok(['one', 'two', 'three'].map(wiki)) : undefined);
  mountBrowser({}, server);
  const buttons = await screen.findAllByRole('button', { name: '打开 Wiki 看板' });
  // Focus on the second row moves the one tab stop there: its button gets 0 and the others -1,
  // which keeps them focusable by script but out of the Tab order.
  act(() => screen.getAllByRole('treeitem')[1]!.focus());
  expect(buttons.map(({ tabIndex }) => tabIndex)).toEqual([-1, 0, -1]);
});

test("the host's attributes reach the root element, and its options don't", () => {
  mountBrowser({ role: 'region', 'aria-label': 'Files', 'data-pane': 'left', readOnly: true });
  const root = screen.getByRole('region', { name: 'Files' });
  // `readOnly` is an option of the browser and must not end up as an attribute in the DOM.
  expect([root.dataset.pane, root.hasAttribute('readonly')]).toEqual(['left', false]);
});

test('the preview follows what another client does to its file, which the tree shows first', async () => {
  const { server, handle, host } = mountBrowser();
  // Changes the server directly, as another client would, so the browser sees it no earlier than
  // its next request. The modification time moves along with the text.
  const write = (text: string, modTime: string) => {
    server.files.set('resources/a.md', text);
    server.modTimes.set('resources/a.md', modTime);
  };
  write('old', '2026-01-01T00:00:00Z');
  fireEvent.click(await screen.findByText('a.md'));
  await screen.findByText('text: old');
  write('new', '2026-01-02T00:00:00Z');
  await act(() => handle.current!.refresh('halvet://resources'));
  await screen.findByText('text: new');
  server.files.delete('resources/a.md');
  await act(() => handle.current!.refresh('halvet://resources'));
  await screen.findByText('此文件或目录不存在');
  // Neither the new text nor the deletion counts as a navigation: the click remains the single
  // report, and the deleted file stays current with its error in place.
  expect(host.reported).toEqual([at('a.md')]);
});
