import { expect, test, vi } from 'vitest';
import { MIB } from '../admission/size-limits';
import { ContentResource } from './content-resource';
import { bindPreviewReadLimits, createResourceMap } from './open-readers';
import { ReferenceResource } from './reference-resource';

const local = (length: number) => ({ kind: 'bytes', bytes: new Uint8Array(length) }) as const;

function remote({
  chunks = 100,
  chunkSize = 1000,
  init = {} as ResponseInit,
  signal = undefined as AbortSignal | undefined,
} = {}) {
  const seen = { pulls: 0, cancelled: false };
  const body = new ReadableStream(
    {
      pull: (stream) => (seen.pulls++ < chunks ? stream.enqueue(new Uint8Array(chunkSize)) : stream.close()),
      cancel: () => void Object.assign(seen, { cancelled: true }),
    },
    { highWaterMark: 0 },
  );
  const fetcher = vi.fn(async () => new Response(body, init));
  return {
    reader: new ContentResource({ kind: 'url', url: 'https://a.test/f' }, { fetcher, signal }),
    seen,
    fetcher,
  };
}

test('a head read pulls only what it needs, and a whole read continues the same request', async () => {
  const { reader, seen, fetcher } = remote();
  expect(await reader.getHeadBytes(1500)).toHaveLength(1500);
  expect(seen.pulls).toBe(2);
  expect((await reader.getBlob()).size).toBe(100_000);
  expect(fetcher).toHaveBeenCalledOnce();
});

test.each([
  [{ 'content-length': '7' }, 7],
  [{ 'content-length': '7', 'content-encoding': 'gzip' }, undefined],
  [{ 'content-length': '7e3' }, undefined],
])('the headers %j declare the size %s', async (headers, size) => {
  expect((await remote({ init: { headers } }).reader.getMeta()).fileSize).toBe(size);
});

test('a body that grows past the read limit is cancelled', async () => {
  const { reader, seen } = remote();
  reader.setReadLimit(2500);
  await expect(reader.getBlob()).rejects.toMatchObject({ downloadReason: 'oversized' });
  expect(seen).toEqual({ pulls: 3, cancelled: true });
});

test('one huge chunk does not let a head read swallow the file', async () => {
  await expect(remote({ chunkSize: 3 * MIB }).reader.getHeadBytes(512)).rejects.toMatchObject({
    code: 'size-limit',
  });
});

test('the address of a file is revoked when its reader is disposed', async () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  const reader = new ReferenceResource(local(1));
  const address = await reader.getReferenceURL();
  expect([address, await reader.getReferenceURL()]).toEqual([expect.stringMatching(/^blob:/), address]);
  reader.dispose();
  expect(revoke.mock.calls).toEqual([[address]]);
});

test('a refusal is a network error', async () => {
  await expect(remote({ init: { status: 404 } }).reader.getMeta()).rejects.toMatchObject({
    name: 'ResourceNetworkError',
    message: 'Failed to fetch file: 404',
  });
});

test('a release during a read wins over its result', async () => {
  const load = new AbortController();
  const read = remote({ signal: load.signal }).reader.getBlob();
  load.abort();
  await expect(read).rejects.toMatchObject({ name: 'AbortError', message: 'Resource has been released.' });
});

test('a download ignores the limits of the preview', async () => {
  const reader = new ContentResource(local(5000));
  reader.setReadLimit(2000);
  reader.setPreviewLimit(1000);
  expect((await reader.getBlob()).size).toBe(1000);
  expect((await reader.getOriginalBlob()).size).toBe(5000);
});

test('a view on a buffer is read without the bytes around it', async () => {
  const bytes = new TextEncoder().encode('xxabcxx').subarray(2, 5);
  expect(await new ContentResource({ kind: 'bytes', bytes }).getText()).toBe('abc');
});

test('an SVG keeps its MIME type under the explicit type image', async () => {
  const reader = new ContentResource({ ...local(1), name: 'a.svg', fileType: 'image' });
  expect((await reader.getBlob()).type).toBe('image/svg+xml');
});

test('readers share one budget, and reading the same bytes again is free', async () => {
  const main = new ContentResource(local(6));
  const resources = createResourceMap([{ key: 'k', source: { ...local(6), name: 'a.png' } }]);
  bindPreviewReadLimits(main, resources, { maxMainBytes: 6, maxTotalBytes: 10 });
  await main.getHeadBytes(6);
  await main.getBlob();
  await expect(resources.get('a.png')!.getBlob()).rejects.toMatchObject({ name: 'ResourceReadLimitError' });
});
