/*
 * Checks the `Uploader` without React, by assigning its options and list directly. Most cases add
 * files and compare the resulting order of names. The others follow a request through removal,
 * abort and retry, with a fake `customRequest` whose callbacks the test calls itself.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { isExternalFileDrag } from './drop/drop-position';
import type { UploadOptions, UploadRequest } from './upload-types';
import { normalizeRecords, Uploader } from './uploader';

afterEach(() => vi.restoreAllMocks());

const image = (name: string) => new File(['x'], name, { type: 'image/png' });

/**
 * Each name doubles as the uid, so a case can point at 'b' directly. With `autoUpload` off, no
 * timer starts an upload and the tests choose the moment.
 */
function createUploader(options: UploadOptions, ...names: string[]) {
  const uploader = new Uploader();
  uploader.options = { autoUpload: false, ...options };
  uploader.fileList = normalizeRecords(names.map((name) => ({ uid: name, name })));
  return { uploader, names: () => uploader.fileList.map(({ name }) => name).join('') };
}

// With a limit of 3, c fills the list. d is then reported and ends the batch, so e is neither
// added nor reported.
test('The limit stops at the first file beyond it', async () => {
  const onExceedLimit = vi.fn();
  const { uploader, names } = createUploader({ limit: 3, onExceedLimit }, 'a', 'b');
  await uploader.uploadFiles(['c', 'd', 'e'].map(image));
  expect(names()).toBe('abc');
  expect(onExceedLimit.mock.calls.map(([file]) => file.name)).toEqual(['d']);
});

// In a full list, the record to be replaced is not counted, so 3 - 1 = 2 lets x through the first
// check. If the removal is then vetoed, the list still holds 3 and the second check refuses x.
// Without a limit, the veto leaves b in place and x lands before c.
test.each<[string, UploadOptions, string]>([
  ['is accepted', {}, 'axc'],
  ['is accepted in a full list', { limit: 3 }, 'axc'],
  ['has the wrong type', { accept: '.pdf' }, 'abc'],
  ['is refused by the host', { beforeUpload: async () => false }, 'abc'],
  ['is exchanged by the host', { beforeUpload: () => image('y') }, 'ayc'],
  ['meets a veto of the removal', { onRemove: () => undefined }, 'abxc'],
  ['meets a veto in a full list', { limit: 3, onRemove: () => false }, 'abc'],
])('A replacement that %s', async (_, options, expected) => {
  const { uploader, names } = createUploader(options, 'a', 'b', 'c');
  await uploader.uploadFiles([image('x')], { replaceUid: 'b', beforeInsertUid: 'c' });
  expect(names()).toBe(expected);
});

// `commit([])` stands for a host that empties its list after sending. It must not revoke the
// second URL, which a sent message may still show.
test('Removing aborts the request and releases the object URL, while a sent record keeps its URL', async () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  const abort = vi.fn();
  const { uploader } = createUploader({ customRequest: () => ({ abort }) });
  await uploader.uploadFiles([image('removed'), image('sent')]);
  const removed = uploader.fileList[0]!;
  uploader.start(removed);
  await uploader.remove(removed);
  uploader.commit([]);
  expect(abort).toHaveBeenCalledOnce();
  expect(revoke.mock.calls).toEqual([[removed.url]]);
});

// The returned empty object matters, since `abort` does nothing for an attempt without a handle.
// The first request's late error must miss the second attempt. The last check needs no wait,
// because a PNG is not converted and success is handled synchronously.
test('A late answer to an aborted upload does not change its retry', async () => {
  const requests: UploadRequest[] = [];
  const customRequest = (request: UploadRequest) => {
    requests.push(request);
    return {};
  };
  const { uploader } = createUploader({ customRequest });
  await uploader.uploadFiles([image('a')]);
  const record = () => uploader.fileList[0]!;
  uploader.start(record());
  uploader.abort(record());
  expect(record().status).toBe('error');
  uploader.start(record());
  requests[0]!.onError('late');
  requests[1]!.onProgress(30);
  expect(record()).toMatchObject({ status: 'uploading', percent: 30 });
  requests[1]!.onSuccess({ size: 1 });
  expect(record()).toMatchObject({ status: 'done', percent: 100, response: { size: 1 } });
});

test.each([
  ['a picture from a web page', ['text/uri-list', 'text/html'], true],
  ['a tag of our own text', ['application/x-qelt-media-tag', 'text/html', 'text/plain'], false],
])('Whether %s may hold files', (_, types, expected) => expect(isExternalFileDrag({ types })).toBe(expected));
