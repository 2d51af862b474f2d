import { randomBytes } from 'node:crypto';
import { temporaryFolder } from '@testing/temporary-folder';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleServer, startSampleServer } from './start';
import { TEST_KEY, TestClient } from './testing/test-client';

let server: SampleServer;
let client: TestClient;
beforeAll(async () => {
  const content = Array.from({ length: 450 }, (_, index) => ({
    uri: `halvet://~/many/${index}.md`,
    content: `${index}`,
  }));
  server = await startSampleServer({ apiKey: TEST_KEY, taskStageMs: 0, content });
  client = new TestClient(server);
});
afterAll(() => server.close());

interface Version {
  oid: string;
  message: string;
}
const read = (uri: string) => client.result('GET', `/api/v1/content/read?uri=${encodeURIComponent(uri)}`);

test('A download gives back the bytes of the upload', async () => {
  const content = new Uint8Array(randomBytes(100_000));
  const temp_file_id = await client.upload(content, '潮汐 表.bin');
  const body = { temp_file_id, parent: 'halvet://~/resources/in/', create_parent: true, wait: true };
  const { root_uri } = await client.result('POST', '/api/v1/resources', body);
  expect(root_uri).toBe('halvet://user/lin.yue/resources/in/潮汐 表.bin');
  const download = await client.send('GET', `/api/v1/content/download?uri=${encodeURIComponent(root_uri)}`);
  expect(new Uint8Array(await download.arrayBuffer())).toEqual(content);
});

test('A second import to an address replaces what the first one has fetched', async () => {
  const to = 'halvet://~/resources/bucket';
  for (const path of ['pylo://a/reviews', 'pylo://b/invoices']) {
    await client.result('POST', '/api/v1/resources', { path, to, wait: true });
    expect(await read(`${to}/README.md`)).toContain(path);
  }
});

test('A pack is imported elsewhere with all its files', async () => {
  const exported = await client.send('POST', '/api/v1/pack/export', { uri: 'halvet://resources/timetable' });
  const temp_file_id = await client.upload(new Uint8Array(await exported.arrayBuffer()), 'timetable.kxpack');
  const body = { temp_file_id, parent: 'halvet://~/resources' };
  const { uri } = await client.result('POST', '/api/v1/pack/import', body);
  expect(await read(`${uri}/piers.json`)).toBe(await read('halvet://resources/timetable/piers.json'));
  const again = await client.send('POST', '/api/v1/pack/import', body);
  expect(again.status).toBe(409);
});

test('Every page of a large directory is full and brings new entries', async () => {
  const pages = [];
  for (const offset of [0, 200, 400]) {
    const response = await client.send(
      'GET',
      `/api/v1/fs/ls?uri=halvet://~/many&node_limit=200&offset=${offset}`,
    );
    pages.push((await response.json()) as { result: { uri: string }[]; has_more: boolean });
  }
  expect(pages.map(({ result, has_more }) => [result.length, has_more])).toEqual([
    [200, true],
    [200, true],
    [50, false],
  ]);
  expect(new Set(pages.flatMap(({ result }) => result.map(({ uri }) => uri))).size).toBe(450);
});

test('A file can be compared with and taken back to an earlier version, also after its deletion', async () => {
  const path = 'halvet://~/resources/tide.md';
  const write = (content: string) => client.result('POST', '/api/v1/content/write', { uri: path, content });
  const versions = async (): Promise<Version[]> =>
    (await client.result('GET', `/api/v1/snapshot/versions?uri=${path}&limit=100`)).versions;
  const restore = (current: string, wanted: string) =>
    client.send('POST', '/api/v1/snapshot/restore', {
      path,
      current_commit_id: current,
      restore_commit_id: wanted,
    });
  await write('low\n');
  await write('high\n');
  const [high, low] = (await versions()) as [Version, Version];

  const diff = await client.result(
    'GET',
    `/api/v1/snapshot/diff?path=${path}&from=${low.oid}&to=${high.oid}`,
  );
  expect(diff).toMatchObject({
    path,
    from_commit: low.oid,
    diff_text: expect.stringContaining('-low\n+high'),
  });
  expect((await restore(low.oid, low.oid)).status).toBe(409);
  expect(await (await restore(high.oid, high.oid)).json()).toMatchObject({ result: { result: 'noop' } });

  await client.result('DELETE', `/api/v1/fs?uri=${path}&wait=true`);
  const [deletion] = (await versions()) as [Version];
  const shown = await client.send('GET', `/api/v1/snapshot/show?path=${path}&target_ref=${deletion.oid}`);
  expect(shown.status).toBe(404);
  expect(await shown.json()).toMatchObject({ error: { details: { type: 'git_blob', deleted_file: true } } });

  expect((await restore(deletion.oid, low.oid)).status).toBe(200);
  expect(await read(path)).toBe('low\n');
  expect((await versions())[0]!.message).toBe(
    `restore halvet://user/lin.yue/resources/tide.md to ${low.oid}`,
  );
});

test('A committed session leaves an archive, and the memories that its difference names', async () => {
  const { session_id, uri } = await client.result('POST', '/api/v1/sessions', {});
  const post = (content: string) =>
    client.result('POST', `/api/v1/sessions/${session_id}/messages`, { role: 'user', content });
  await post('Please remember: I prefer ferries.');
  const { task_id, memory_diff_uri } = await client.result(
    'POST',
    `/api/v1/sessions/${session_id}/commit`,
    {},
  );
  await expect
    .poll(() => client.result('GET', `/api/v1/tasks/${task_id}`))
    .toMatchObject({
      status: 'completed',
      resource_id: session_id,
      result: { archive_uri: `${uri}/history/archive_001`, memory_diff_uri },
    });
  expect(await read(`${uri}/history/archive_001/messages.jsonl`)).toContain('I prefer ferries');
  const { operations } = JSON.parse(await read(memory_diff_uri));
  expect(operations.adds).toHaveLength(2);
  for (const { uri: memory, content } of operations.adds) expect(await read(memory)).toBe(content);
});

test('A cancelled task ends as cancelled and leaves nothing', async () => {
  await fetch(`${server.control}/tasks`, { method: 'POST', body: JSON.stringify({ stageMs: 50 }) });
  const body = { path: 'https://a.example/never' };
  const { task_id, root_uri } = await client.result('POST', '/api/v1/resources', body);
  expect(await client.result('POST', `/api/v1/tasks/${task_id}/cancel`)).toEqual({
    task_id,
    status: 'cancelling',
  });
  await fetch(`${server.control}/tasks`, { method: 'POST', body: JSON.stringify({ stageMs: 0 }) });
  await expect
    .poll(() => client.result('GET', `/api/v1/tasks/${task_id}`))
    .toMatchObject({ status: 'cancelled' });
  expect((await client.send('GET', `/api/v1/fs/stat?uri=${root_uri}`)).status).toBe(404);
});

test('A compile run is started once for a key, and names each page that it wrote', async () => {
  const name = 'timetable wiki';
  const config = {
    from: ['halvet://resources/timetable'],
    to: 'halvet://~/compile/timetable',
    skill: 'halvet://s',
  };
  await client.result('POST', '/api/v1/compile/config/update', { ...config, compile_name: name });
  const run = () =>
    client.result('POST', '/api/v1/compile', { compile_name: name }, { 'idempotency-key': 'k1' });
  const { task_id } = await run();
  expect((await run()).task_id).toBe(task_id);
  const address = `/api/v1/compile/runs/${task_id}`;
  await expect
    .poll(() => client.result('GET', `${address}?compile_name=${name}`))
    .toMatchObject({
      status: 'completed',
      result: { created: 3, updated: 0, deleted: 0 },
      meta: { trigger: 'initial' },
    });
  const { outputs } = await client.result('GET', `${address}/outputs?compile_name=${name}&limit=1`);
  expect(await read(outputs[0].uri)).toContain('halvet://resources/timetable/');
});

test('A server that is started again with the same folder goes on where it was', async () => {
  const folder = temporaryFolder();
  const first = await startSampleServer({ apiKey: TEST_KEY, folder });
  await new TestClient(first).result('POST', '/api/v1/content/write', {
    uri: 'halvet://~/kept.md',
    content: 'kept',
  });
  await first.close();
  const second = await startSampleServer({ folder });
  const kept = await new TestClient(second).result('GET', '/api/v1/content/read?uri=halvet://~/kept.md');
  await second.close();
  expect([kept, second.apiKey, second.password]).toEqual(['kept', TEST_KEY, first.password]);
});
