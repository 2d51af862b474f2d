import { expect, test } from 'vitest';
import { clickRow, revealRow } from './testing/preview-driver';
import { sharedWorkspace } from './testing/shared-by-file';
import { openWorkspace } from './testing/workspace';

interface Report {
  ev_type: string;
  common: { timestamp: number };
  payload: { error?: { message: string; stack?: string }; request?: { url: string }; url?: string };
}

const workspace = sharedWorkspace({ settings: { monitoringId: 'sample' } });
const FILE = 'halvet://resources/timetable/piers.json';
const PATIENT = { timeout: 30_000, interval: 200 };

async function batches(): Promise<Report[][]> {
  const posts = (await workspace.control.requests('/collect/batch/')).filter(
    ({ method }) => method === 'POST',
  );
  return posts.map(({ body }) => (typeof body === 'string' ? JSON.parse(body) : body).list);
}

const reports = async (type: string) => (await batches()).flat().filter(({ ev_type }) => ev_type === type);

test('errors, requests and broken pictures are reported in batches, without secrets', async () => {
  const { page, server } = workspace;
  // The page was loaded twice; only the second load knows of the connection.
  const loadedAt = await page.evaluate(() => {
    // The first page keeps running for a while after the reload has begun.
    const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
    return performance.timeOrigin + navigation!.domInteractive;
  });
  const ofThisLoad = async () =>
    (await reports('pageview')).filter(({ common }) => common.timestamp >= loadedAt);
  await expect.poll(ofThisLoad, PATIENT).toHaveLength(1);
  const settingsRequests = await page.evaluate(
    () =>
      performance.getEntriesByType('resource').filter(({ name }) => name.includes('/browser-settings'))
        .length,
  );
  expect(settingsRequests).toBe(1);

  const handled = await page.evaluate(async (site) => {
    // The browser hides the details of an error that injected code throws.
    for (let index = 0; index < 50; index++) {
      dispatchEvent(new ErrorEvent('error', { error: new Error(`Fault ${index}`) }));
    }
    document.body.append(Object.assign(new Image(), { src: `${site}/missing.png?token=tok-123` }));
    await window.desktop!.ipc.request('workbench.proxy-fetch', {
      method: 'POST',
      path: '/nowhere',
      body: 'a'.repeat(1e6),
    });
    const xhr = new XMLHttpRequest();
    const states: number[] = [];
    xhr.onreadystatechange = function () {
      states.push(this.readyState);
    };
    xhr.open('GET', '/missing');
    await new Promise((resolve) => {
      xhr.onloadend = resolve;
      xhr.send();
    });
    return states;
  }, server.services.web);
  expect([handled[0], handled.at(-1)]).toEqual([1, 4]);

  await expect.poll(() => reports('js_error'), PATIENT).toHaveLength(50);
  await expect
    .poll(() => reports('resource_error'), PATIENT)
    .toMatchObject([{ payload: { url: server.services.web } }]);
  await expect
    .poll(() => reports('http'), PATIENT)
    .toMatchObject([{ payload: { request: { url: 'http://quorindale.localhost/missing' } } }]);
  expect((await reports('js_error'))[0]?.payload.error).toMatchObject({
    message: 'Fault 0',
    stack: expect.stringContaining('at '),
  });
  expect(Math.max(...(await batches()).map(({ length }) => length))).toBe(20);
  expect(JSON.stringify(await batches())).not.toMatch(new RegExp(`tok-123|${server.apiKey}`));
});

test('an unhandled rejection and a component that fails to render are reported', async () => {
  const { page } = workspace;
  await revealRow(page, FILE);
  await page.evaluate(() => {
    const reason = new Error('Rejected');
    dispatchEvent(new PromiseRejectionEvent('unhandledrejection', { promise: Promise.resolve(), reason }));
    // The preview, which isn't mounted yet, measures itself.
    window.ResizeObserver = class {
      constructor() {
        throw new Error('Not rendered');
      }
    } as unknown as typeof ResizeObserver;
  });
  await clickRow(page, FILE);
  const messages = async () => (await reports('js_error')).map(({ payload }) => payload.error?.message);
  await expect.poll(messages, PATIENT).toEqual(expect.arrayContaining(['Rejected', 'Not rendered']));
});

test('a healthy page is not blank, an emptied one is', async () => {
  expect(await reports('blank_screen')).toEqual([]);
  await workspace.page.$eval('#root', (root) => root.replaceChildren());
  await expect.poll(() => reports('blank_screen'), PATIENT).toHaveLength(1);
});

test('without an id the client is neither loaded nor heard', async () => {
  const { page, control, close } = await openWorkspace({
    settings: { monitoringId: 'sample' },
    environment: { KX_GANTREL_BID: '' },
  });
  try {
    await page.waitForSelector('[role="treeitem"]');
    const scripts = await page.evaluate(() =>
      performance.getEntriesByType('resource').map(({ name }) => name),
    );
    expect(scripts.join()).not.toMatch(/default-client|blank-screen/);
    expect(await control.requests('/monitor_')).toEqual([]);
  } finally {
    await close();
  }
});
