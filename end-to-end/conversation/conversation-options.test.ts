/*
 * Checks a conversation's optional features in the component gallery: enabling the bot, attaching
 * files, and committing a finished conversation to memory. `show` brings up the example that a
 * test needs. The commit tests begin with `finishTurn`, then take the lock or the lease called
 * `lockName` to play another window, and count the commits that reach the server.
 */
import { beforeEach, expect, test } from 'vitest';
import { ServerControl } from '../../sample-server/testing/server-control';
import { COMMIT, conversationDriver, INPUT, WAIT } from '../testing/conversation-driver';
import { sharedGallery } from '../testing/shared-by-file';

const gallery = sharedGallery({ server: {} });
const { click, texts, send, sessionId, startNewSession } = conversationDriver(gallery);

/**
 * Has to equal the name that the page builds, or the lock and the lease taken here would hold
 * nothing back.
 */
const lockName = (id: string) => `quorindale.console.memory-commit.v2:gallery:session:${id}`;
const control = () => new ServerControl(gallery.server!);
const commits = async (id: string) => (await control().requests(`/sessions/${id}/commit`)).length;

/** Returns the lease of that name, after writing `lease` if one is given. */
const accessLease = (name: string, lease?: { owner: string; expiresAt: number }) =>
  gallery.page.evaluate(
    (key, value) =>
      new Promise((resolve) => {
        const opening = indexedDB.open('quorindale-memory-commit', 1);
        // Runs when the database does not exist yet, so the helper works whether or not the page
        // has created it.
        opening.onupgradeneeded = () => opening.result.createObjectStore('leases');
        opening.onsuccess = () => {
          const store = opening.result.transaction('leases', 'readwrite').objectStore('leases');
          if (value) store.put(value, key);
          // Queued after the write in the same transaction, so it sees the new value. It gives
          // undefined if there is no such lease.
          const read = store.get(key);
          store.transaction.oncomplete = () => resolve(read.result);
          // Closing lets the running transaction finish first.
          opening.result.close();
        };
      }),
    name,
    lease,
  );

async function finishTurn(): Promise<string> {
  await gallery.show('conversation', { example: 'Automatic commit' });
  await send('payment callbacks');
  await gallery.page.waitForSelector(COMMIT);
  const id = await sessionId();
  // Expects exactly two message requests, the second answered with 200, so the turn is stored
  // before a test goes on.
  await expect.poll(() => control().requests(`${id}/messages`), WAIT).toMatchObject([{}, { status: 200 }]);
  return id;
}

beforeEach(() => control().reset());

test('A bot is enabled by keyboard after a failed start, and its state is announced', async () => {
  const { page, show } = gallery;
  const action = '.kx-console-activation__action';
  const announced = () => texts('.kx-console-activation__announcement');
  await show('conversation', { example: 'Activation' });
  await expect.poll(announced, WAIT).toEqual(['HalvetBot 尚未启用。']);
  await page.focus(action);
  await page.keyboard.press('Enter');
  // The pressed button led to a failed start, and a keyboard user must still have a place to go on
  // from.
  await page.waitForSelector('.kx-console__panel--conversation:focus');
  await click(`${action}::-p-text(重试)`);
  await page.waitForSelector(INPUT);
  await expect.poll(announced, WAIT).toEqual(['HalvetBot 已就绪。']);
  expect(gallery.problems).toEqual([]);
});

test('A failed upload blocks the message until it is removed', async () => {
  const { page, show } = gallery;
  await show('conversation', { example: 'Attachments' });
  const input = await page.waitForSelector(INPUT);
  await input?.evaluate((editor) => {
    const dataTransfer = new DataTransfer();
    // The second file has no content, which is what makes its upload fail.
    for (const file of [new File(['x'], 'notes.md'), new File([], 'empty.md')]) dataTransfer.items.add(file);
    editor.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
  });
  await page.waitForSelector('.kx-halvet-bot__attachment-row--error');
  await send('payment callbacks');
  // The message was typed and sent, but no article may appear while the failed file is attached.
  expect(await texts('article')).toEqual([]);

  await click('[aria-label="移除附件: empty.md"]');
  // The text is still in the editor, so it is sent without being typed again.
  await click('[aria-label="发送"]:enabled');
  await page.waitForSelector(COMMIT);
  expect(await texts('.kx-halvet-bot__attachment')).toEqual(['notes.md']);
  expect(await texts('.kx-halvet-bot__attachment-row')).toEqual([]);
});

test('A conversation whose page goes away is committed by the next page', async () => {
  const id = await finishTurn();
  // Holding the lock stops the old page from starting a request that its end would cut off.
  await gallery.page.evaluate(
    (name) => void navigator.locks.request(name, () => new Promise(() => {})),
    lockName(id),
  );
  // The old page's lock ends with that page, which leaves the commit to the new one.
  await gallery.show('conversation', { example: 'Automatic commit' });
  const records = () => gallery.page.evaluate(() => Object.keys(localStorage));
  await expect.poll(() => commits(id), WAIT).toBe(1);
  await expect.poll(records, WAIT).toContainEqual(expect.stringMatching(`${id}.*:result$`));
  // Counted again after the result is recorded, to catch a second commit.
  expect(await commits(id)).toBe(1);
});

test("Without a lock manager, a commit waits until another window's lease has run out", async () => {
  const id = await finishTurn();
  const name = lockName(id);
  // An own property hides the one that `navigator` inherits, so the page has to fall back to
  // leases.
  await gallery.page.evaluate(() => Object.defineProperty(navigator, 'locks', { value: undefined }));
  // Valid for five minutes and written before the new session, whose start makes the commit due.
  await accessLease(name, { owner: 'other', expiresAt: Date.now() + 300_000 });
  await startNewSession();
  // The commit is known to be waiting at this point, so a count of 0 means that it was held back
  // and not that it is yet to be planned.
  await gallery.page.waitForFunction(() => Object.keys(localStorage).some((key) => key.endsWith(':pending')));
  expect(await accessLease(name)).toMatchObject({ owner: 'other' });
  expect(await commits(id)).toBe(0);

  // The lease ends at the current time, so the page may take it over. Once the commit is done, the
  // lease must be gone.
  await accessLease(name, { owner: 'other', expiresAt: Date.now() });
  await expect.poll(() => commits(id), WAIT).toBe(1);
  await expect.poll(() => accessLease(name), WAIT).toBeUndefined();
});
