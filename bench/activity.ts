import { setTimeout as sleep } from 'node:timers/promises';
import { openWorkspace } from '../end-to-end/testing/workspace';
import { report } from './figures';

const SESSIONS = 3000;
const CONCURRENCY = 50;
const IDLE_MS = 60_000;

/** Counts what an open Activity page asks of a server with many sessions while nothing happens. */
export async function benchActivity(): Promise<void> {
  const { api, page, control, close } = await openWorkspace({ sampleHome: { agents: ['claude-code'] } });
  try {
    for (let index = 0; index < SESSIONS; index += CONCURRENCY) {
      const create = (_: unknown, offset: number) =>
        api.result('POST', '/api/v1/sessions', { session_id: `cc-${index + offset}` });
      await Promise.all(Array.from({ length: CONCURRENCY }, create));
    }
    await page.locator('[data-nav="activity"]').click();
    await page.waitForSelector('.kx-session-chip');
    await sleep(5000);
    await control.reset();
    await sleep(IDLE_MS);
    const requests = await control.requests();
    const listings = requests.filter(({ method, path }) => method === 'GET' && path === '/api/v1/sessions');
    report(
      'Idle Activity page',
      `${listings.length} listings of ${SESSIONS.toLocaleString('en')} sessions and ${requests.length - listings.length} other requests a minute`,
    );
  } finally {
    await close();
  }
}
