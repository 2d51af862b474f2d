/*
 * Compares the speed of a 50 MB download through the application's main process with that of the
 * same download in a plain browser. Both read from one sample server and run the same function in
 * their page, which differs in nothing but the name of the fetch function it calls. The
 * application must be connected and the script for `serverFetch` evaluated before the first run.
 */
import { randomBytes } from 'node:crypto';
import { findBrowser } from '@desktop-kit/browser/find-browser';
import puppeteer, { type Page } from 'puppeteer-core';
import { startApplication } from '../end-to-end/testing/application';
import { serverFetchScript } from '../end-to-end/testing/server-proxy';
import { startSampleServer } from '../sample-server/start';
import { median, report } from './figures';

/**
 * Random bytes can't be compressed, so the full 50 MB have to be transferred.
 */
const ARCHIVE = { uri: 'halvet://resources/archive.zip', content: randomBytes(50_000_000) };
const RUNS = 7;

/** Measures a large download through the main process, compared with a plain browser download. */
export async function benchDownloads(folder: string): Promise<void> {
  const server = await startSampleServer({ content: [ARCHIVE] });
  const { api } = server.services;
  const application = await startApplication(folder);
  const browser = await puppeteer.launch({
    executablePath: findBrowser(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
  try {
    const { page, call } = application;
    const connection = { baseUrl: api, apiKey: server.apiKey };
    const { ok, message } = await call('credentials.save-and-connect', connection);
    if (!ok) throw new Error(message);
    // Has to come before the runs, which look up `serverFetch` by its name on the window.
    await page.evaluate(await serverFetchScript());
    const direct = await browser.newPage();
    // Puts the page on the server's own origin. There the relative download path leads to the
    // server, and the request needs no CORS permission.
    await direct.goto(`${api}/health`);

    const speeds = { proxied: [] as number[], direct: [] as number[] };
    // The two downloads alternate, so a slow phase of the machine affects both medians.
    for (let run = 0; run < RUNS; run++) {
      speeds.proxied.push(await megabytesPerSecond(page, 'serverFetch', server.apiKey));
      speeds.direct.push(await megabytesPerSecond(direct, 'fetch', server.apiKey));
    }
    const [proxied, own] = [median(speeds.proxied), median(speeds.direct)];
    const ratio = (proxied / own).toFixed(2);
    report(
      'Download',
      `${proxied.toFixed(0)} MB/s, ${ratio} times a browser by itself (${own.toFixed(0)} MB/s)`,
    );
  } finally {
    await browser.close();
    await application.stop();
    await server.close();
  }
}

function megabytesPerSecond(page: Page, fetchName: string, apiKey: string): Promise<number> {
  const path = `/api/v1/content/download?uri=${encodeURIComponent(ARCHIVE.uri)}`;
  // The function is serialized and runs in the page, where it can't see this module's variables.
  // All it needs is therefore passed as arguments.
  return page.evaluate(
    async (fetchName, path, apiKey, bytes) => {
      const send = (window as unknown as Record<string, typeof fetch>)[fetchName]!;
      const started = performance.now();
      const response = await send(path, {
        headers: { authorization: `Bearer ${apiKey}` },
        cache: 'no-store',
      });
      // The clock stops after the whole body has been read, because `fetch` itself resolves as
      // soon as the headers are there.
      const { byteLength } = await response.arrayBuffer();
      if (byteLength !== bytes) throw new Error(`${byteLength} bytes have arrived`);
      // Bytes divided by 1,000 and by milliseconds are megabytes per second: 50,000,000 bytes in
      // 100 ms give 500.
      return bytes / 1000 / (performance.now() - started);
    },
    fetchName,
    path,
    apiKey,
    ARCHIVE.content.length,
  );
}
