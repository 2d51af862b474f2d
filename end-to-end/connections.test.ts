/*
 * Checks how the desktop application connects to a server, with an API key or an e-mail account,
 * and what survives a restart. One sample server runs for the whole file, so its account state and
 * its record of requests carry over from test to test, and the order of the tests matters. The
 * tests start the application through the `start` fixture and drive it mostly with `call`.
 * Meanwhile `control` changes the account on the server and `requestsFor` reads back what has
 * reached it.
 */
import { readdir, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { writeWithFolders } from '@testing/write-with-folders';
import { afterAll, beforeAll, expect } from 'vitest';
import { writeSampleHome } from '../sample-server/home/sample-home';
import { type SampleServer, startSampleServer } from '../sample-server/start';
import type { Application } from './testing/application';
import { applicationTest as test } from './testing/application-test';
import { serverFetchScript } from './testing/server-proxy';

let server: SampleServer;
beforeAll(async () => {
  server = await startSampleServer({ taskStageMs: 1 });
});
afterAll(() => server.close());

const control = (path: string, body: object) =>
  fetch(server.control + path, { method: 'POST', body: JSON.stringify(body) });
const requestsFor = async (path: string): Promise<unknown[]> =>
  (await fetch(`${server.control}/requests?path=${path}`)).json();

test('an API key connects, and rests nowhere in clear', async ({ start }) => {
  const { call, stop, dataFolder } = await start();
  const connect = (apiKey: string) =>
    call('credentials.save-and-connect', { baseUrl: server.services.api, apiKey });
  // A refused key must leave no profile behind, so the next attempt starts from an empty list.
  expect(await connect('kx-wrong-0123456789')).toMatchObject({ ok: false, state: { profiles: [] } });
  expect(await connect(server.apiKey)).toMatchObject({ ok: true, state: { activeMode: 'api-key' } });
  // The mode above is what the application says of itself; a directory listing shows that the key
  // also works for a request.
  expect((await call('workbench.list-dir', {})).entries.map(({ name }) => name)).toContain('memories');
  // Stopped before the search, so that the files no longer change while they are read.
  await stop();

  const files = await readdir(dataFolder, { recursive: true, withFileTypes: true });
  // The recursive listing contains folders too, and `readFile` would reject on those.
  for (const file of files.filter((entry) => entry.isFile())) {
    const path = join(file.parentPath, file.name);
    // The search runs over raw bytes, so binary files count as well. The second argument names the
    // file in a failure.
    expect((await readFile(path)).includes(server.apiKey), path).toBe(false);
  }
  for (const name of ['quorindale-credentials.json', '.kx-desktop-key']) {
    // The mask drops the file type bits from the mode: 0o100600 & 0o777 gives 0o600, read and
    // write for the owner alone.
    expect((await stat(join(dataFolder, name))).mode & 0o777).toBe(0o600);
  }
});

test('the user hears that the saved connections are damaged, and their file is kept', async ({
  folder,
  start,
}) => {
  // Ends inside a string, so it cannot be parsed as JSON. It has to be in place before the start,
  // for the application to find it there.
  const text = '{"activeMode":"api-key","profiles":[{"id":"p","na';
  await writeWithFolders(join(folder, 'data/quorindale-credentials.json'), text);
  const { call, page, dataFolder } = await start();
  await page.waitForSelector('.kx-lasting-notice ::-p-text(quorindale-credentials.json)');
  const connection = { baseUrl: server.services.api, apiKey: server.apiKey };
  // Damaged data must not block a new connection, and saving that connection must not cost the
  // user the old text, so the copy is read after it.
  expect(await call('credentials.save-and-connect', connection)).toMatchObject({ ok: true });
  const copy = (await readdir(dataFolder)).find((name) => name.includes('.damaged-'));
  expect(await readFile(join(dataFolder, copy!), 'utf8')).toBe(text);
});

/** Each file's name, type, and content or size. */
const FILES: [string, string, number[] | number][] = [
  ['报告.docx', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document', 40_000],
  ['table.xlsx', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', 40_000],
  ['gbk.txt', 'text/plain', [0xd6, 0xd0, 0xce, 0xc4]],
  ['archive.zip', 'application/zip', 50_000_000],
];

// The list covers a name outside ASCII, bytes that are not valid UTF-8, and a large body. Any step
// that decodes a body as text or cuts it short would show up as a different digest.
test('every kind of file comes back as it was sent', async ({ start }) => {
  const { call, page } = await start();
  await call('credentials.save-and-connect', { baseUrl: server.services.api, apiKey: server.apiKey });
  // Has to come first, because `sendAndFetch` takes `serverFetch` from the window.
  await page.evaluate(await serverFetchScript());
  // The function is sent to the page as source text, so it can use its arguments and the page's
  // globals but nothing from this module. The arguments are serialized as well, which is why the
  // content is a plain array or a size.
  for (const file of FILES) expect(await page.evaluate(sendAndFetch, ...file), file[0]).toBe(true);
});

/** Runs in the page. */
async function sendAndFetch(name: string, type: string, content: number[] | number): Promise<boolean> {
  const ask = (window as unknown as { serverFetch: typeof fetch }).serverFetch;
  // A number makes that many zero bytes, while an array is copied. The cast merely picks an
  // overload for the type checker.
  const bytes = new Uint8Array(content as number);
  if (typeof content === 'number') {
    // `getRandomValues` throws above 65,536 bytes, so the array is filled in slices that share its
    // memory. For 50,000,000 bytes that takes 763 rounds, and `subarray` clamps the last one to
    // 61,568 bytes.
    for (let start = 0; start < content; start += 65_536) {
      crypto.getRandomValues(bytes.subarray(start, start + 65_536));
    }
  }
  const form = new FormData();
  form.append('file', new File([bytes], name, { type }));
  // No content type is given, because fetch has to add the form's boundary to it.
  const upload = await ask('/api/v1/resources/temp_upload', { method: 'POST', body: form });
  const { temp_file_id } = (await upload.json()).result;
  const headers = { 'content-type': 'application/json' };
  const body = JSON.stringify({ temp_file_id, wait: true });
  const added = await ask('/api/v1/resources', { method: 'POST', headers, body });
  const { root_uri } = (await added.json()).result;
  const download = await ask(`/api/v1/content/download?uri=${encodeURIComponent(root_uri)}`);
  // Typed arrays compare by identity, so the 32 bytes of each hash are joined into a string that
  // `===` can compare.
  const digest = async (data: BufferSource) =>
    new Uint8Array(await crypto.subtle.digest('SHA-256', data)).join();
  return (await digest(await download.arrayBuffer())) === (await digest(bytes));
}

test('an e-mail account stays signed in, until its password no longer fits', async ({ start }) => {
  const settings = server.productSettings;
  const { email, password } = server;
  const first = await start({ settings });
  expect(
    await first.call('workbench.login-email', { email, password, rememberPassword: true }),
  ).toMatchObject({
    ok: true,
  });
  await first.stop();

  const { call } = await start({ settings });
  const list = () => call('workbench.list-dir', {});
  // Nobody has signed in since the restart, so this connection comes from what the first run
  // stored.
  expect(await call('workbench.get-snapshot')).toMatchObject({ connected: true, connectionLabel: email });
  await control('/account', { expireSessions: true });
  // Five calls meet the expired session together and have to share one new login. With the first
  // run's login that makes 2; a login per call would make 6.
  expect((await Promise.all([1, 2, 3, 4, 5].map(list))).map(({ ok }) => ok)).toEqual(Array(5).fill(true));
  expect(await requestsFor('/Login')).toHaveLength(2);

  // Now the remembered password fails. The first call spends one login on it, the third in total,
  // and the second call must fail without trying again, so the count stays at 3.
  await control('/account', { password: 'another', expireSessions: true });
  expect(await list()).toMatchObject({ ok: false });
  expect(await list()).toMatchObject({ ok: false, error: '请先登录或连接 Quorindale 服务' });
  expect(await requestsFor('/Login')).toHaveLength(3);
  const { profiles } = await call('credentials.get-state');
  expect(profiles).toMatchObject([{ email, autoRelogin: false, sessionExpired: true }]);
});

test('a chosen space receives the commits before and after a restart', async ({ folder, start }) => {
  const settings = server.productSettings;
  // The server is shared, and the test before this one changed the password.
  await control('/account', { password: server.password });
  await writeSampleHome(join(folder, 'home'), { agents: ['claude-code'] });
  // Takes the first session that is not committed yet, so a second call moves on to another one.
  const commitNext = async ({ call }: Application) => {
    const { items } = await call('activity.list-page', {});
    const open = items.find(({ committed }) => !committed);
    // Forced, because the server has some of these sessions from their plug-in.
    const commit = { sessionId: open!.id, force: true };
    expect(await call('activity.commit', commit)).toMatchObject({ ok: true });
  };
  const first = await start({ settings });
  await first.call('workbench.login-email', { email: server.email, password: server.password });
  const { libraries, selection } = await first.call('workbench.get-snapshot');
  const operations = libraries[0]!.spaces.find(({ id }) => id === 'operations')!;
  // Keeps the rest of the selection; the user is replaced along with the space, since it has to be
  // one of that space's users.
  await first.call('workbench.select-scope', {
    ...selection!,
    spaceId: operations.id,
    userId: operations.users[0]!.id,
  });
  await commitNext(first);
  await first.stop();
  const second = await start({ settings });
  // No scope is selected in this run, so the space must have been restored.
  expect(await second.call('workbench.get-snapshot')).toMatchObject({ selection: { spaceId: 'operations' } });
  await commitNext(second);

  const commits = (await requestsFor('/commit')) as { headers: Record<string, string> }[];
  // The server outlives both runs, so its record holds one commit from each.
  expect(commits.map(({ headers }) => headers['x-quorindale-account'])).toEqual(['operations', 'operations']);
});
