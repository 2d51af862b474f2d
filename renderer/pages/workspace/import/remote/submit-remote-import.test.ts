import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { remoteImportSubmitter } from './submit-remote-import';

const REQUEST = { path: 'git@a:b', parent: 'halvet://~/resources/', watch_interval: 60 };
const WATCH = { task_id: 'w', path: 'git@a:b', to_uri: 'halvet://user/me/resources/b', watch_interval: 60 };

/** A server that drops the connection after the first import, and lists `watches` from the nth listing on. */
function forgetfulServer(watches: object[], listedFrom = 1) {
  let [imports, listings] = [0, 0];
  const { client } = scriptedClient(({ path }) => {
    if (path === '/watches') return ++listings >= listedFrom ? watches : [];
    if (path === '/fs/stat') return { uri: 'halvet://user/me/resources', isDir: true };
    if (++imports === 1) throw new TypeError('socket closed');
    return { root_uri: 'halvet://sent-again' };
  });
  const submit = remoteImportSubmitter();
  return { submit: () => submit(client, REQUEST), importCount: () => imports };
}

test.each([
  ['at once', 1],
  ['by the next attempt', 2],
])('a scheduled import whose answer was lost is found %s, and not sent twice', async (_, listedFrom) => {
  const { submit, importCount } = forgetfulServer([WATCH], listedFrom);
  if (listedFrom > 1) await expect(submit()).rejects.toThrow('socket closed');
  expect(await submit()).toEqual({ rootUri: WATCH.to_uri });
  expect(importCount()).toBe(1);
});

test.each([
  ['of another target', { ...WATCH, to_uri: 'halvet://resources/b' }],
  ['of another source', { ...WATCH, path: 'git@a:c' }],
])('with only an import %s in the list, it is sent again', async (_, watch) => {
  const { submit, importCount } = forgetfulServer([watch]);
  await expect(submit()).rejects.toThrow('socket closed');
  expect(await submit()).toEqual({ rootUri: 'halvet://sent-again' });
  expect(importCount()).toBe(2);
});

test('nothing is sent again while the list cannot be read', async () => {
  let imports = 0;
  const { client } = scriptedClient(({ path }) => {
    if (path === '/watches') return refusal(503, 'BUSY');
    imports++;
    throw new TypeError('socket closed');
  });
  const submit = remoteImportSubmitter();
  await expect(submit(client, REQUEST)).rejects.toThrow('socket closed');
  await expect(submit(client, REQUEST)).rejects.toThrow('BUSY');
  expect(imports).toBe(1);
});
