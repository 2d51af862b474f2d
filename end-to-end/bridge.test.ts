import { afterEach, expect, test } from 'vitest';
import { sharedWorkspace } from './testing/shared-by-file';

const LARGE_FILE = 'halvet://resources/large.zip';
const workspace = sharedWorkspace({
  server: { content: [{ uri: LARGE_FILE, content: new Uint8Array(40_000_000) }] },
});

afterEach(() => workspace.control.reset());

const loadsOwnFile = () => workspace.page.evaluate(async () => (await fetch('/', { cache: 'no-store' })).ok);

test.each([
  ['a relative link', '<a href="notes.md">x</a>'],
  ['a link to the splash', '<a href="/splash">x</a>'],
  ['a link to a blob', '<a href="BLOB">x</a>'],
  ['a refresh', '<meta http-equiv="refresh" content="0;url=/splash">'],
])('%s leaves the interface where it is', async (_, markup) => {
  const { page } = workspace;
  const mark = await page.evaluate(async (markup) => {
    const holder = document.body.appendChild(document.createElement('div'));
    holder.innerHTML = markup.replace('BLOB', URL.createObjectURL(new Blob(['x'], { type: 'text/html' })));
    holder.querySelector('a')?.click();
    // A navigation would end this script before the request is answered.
    await new Promise((resolve) => setTimeout(resolve, 200));
    await fetch('/');
    holder.remove();
    return 'still here';
  }, markup);
  expect(mark).toBe('still here');
});

test("the browser's menu opens only in fields and on selected text", async () => {
  const opens = await workspace.page.evaluate(() => {
    const opensOn = (selector: string) =>
      document
        .querySelector(selector)!
        .dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
    const note = document.body.appendChild(
      Object.assign(document.createElement('p'), { id: 'note', textContent: 'Text' }),
    );
    const field = document.body.appendChild(Object.assign(document.createElement('input'), { id: 'field' }));
    const unselected = [opensOn('#note'), opensOn('#field')];
    getSelection()!.selectAllChildren(note);
    const selected = opensOn('#note');
    note.remove();
    field.remove();
    return [...unselected, selected];
  });
  expect(opens).toEqual([false, true, true]);
});

test("twenty large writes that wait for the server don't hold up the page's own files", async () => {
  const { page, control } = workspace;
  await control.addFault({ path: '/content/write', delayMs: 50_000 });
  await page.evaluate(() => {
    const request = { method: 'POST', path: '/api/v1/content/write', body: 'a'.repeat(70_000) };
    for (let count = 0; count < 20; count++) window.desktop!.ipc.request('workbench.proxy-fetch', request);
  });
  await expect.poll(() => control.requests('/content/write'), { timeout: 20_000 }).toHaveLength(20);
  expect(await loadsOwnFile()).toBe(true);
});

test("downloads that nobody reads to their end don't either", async () => {
  await workspace.page.evaluate(async (uri) => {
    for (let count = 0; count < 8; count++) {
      const request = { method: 'GET', path: `/api/v1/content/download?uri=${uri}` };
      const answer = await window.desktop!.ipc.request('workbench.proxy-fetch', request);
      const { bodyStream } = (answer as { value: { bodyStream: ReadableStream } }).value;
      bodyStream.getReader().read();
    }
  }, LARGE_FILE);
  expect(await loadsOwnFile()).toBe(true);
});
