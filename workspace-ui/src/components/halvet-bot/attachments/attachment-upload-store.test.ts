/*
 * Checks the upload store through add, remove and its snapshots, with small fake services in place
 * of real uploads. Uploads settle asynchronously, so each test waits for the expected state before
 * it checks the rest.
 */
import { expect, test, vi } from 'vitest';
import { createAttachmentUploadStore } from './attachment-upload-store';

const files = (count: number) => Array.from({ length: count }, (_, index) => new File(['x'], `${index}.txt`));
const failure = (message: string) => Promise.reject(Object.assign(new Error(message), { requestId: 'r1' }));

test('ten files are uploaded, and a removed one is aborted and stays away', async () => {
  const signals: AbortSignal[] = [];
  const store = createAttachmentUploadStore({
    upload: async (file, signal) => {
      signals.push(signal);
      if (file.name === '0.txt') store.remove(store.getSnapshot()[0]!);
      return ` id-${file.name} `;
    },
  });
  // Of the 12 files, the first ten get the keys 1 to 10. The upload of 0.txt removes its own
  // entry, key 1, so 2 to 10 remain. The last is 9.txt, whose padded id is trimmed.
  store.add(files(12));
  await vi.waitFor(() => expect(store.getSnapshot().at(-1)?.uploadId).toBe('id-9.txt'));
  expect(
    store
      .getSnapshot()
      .map(({ key }) => key)
      .join(' '),
  ).toBe('2 3 4 5 6 7 8 9 10');
  expect(signals.map(({ aborted }) => aborted).slice(0, 2)).toEqual([true, false]);
});

// A blank id counts as a failure without a message.
test.each([
  [async () => ' ', undefined],
  [() => failure('Too large'), 'Too large (Request ID: r1)'],
  [() => failure('Failed in r1'), 'Failed in r1'],
  [() => failure(' '), 'Request ID: r1'],
])('the message of failed upload %#', async (upload, message) => {
  const store = createAttachmentUploadStore({ upload });
  store.add(files(1));
  await vi.waitFor(() => expect(store.getSnapshot()[0]?.status).toBe('error'));
  expect(store.getSnapshot()[0]?.errorMessage).toBe(message);
});
