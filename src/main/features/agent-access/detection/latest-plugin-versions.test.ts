/*
 * Checks the fallback between hosts and the use of the last known versions against two loopback
 * servers. Their origins go into the settings variable before the dynamic import, because the
 * tested module builds its addresses while it loads. The tests share firstHost and isOnline, and
 * their order matters.
 */
import { PRODUCT_SETTINGS_VARIABLE } from '@config/product.config';
import type { AgentId } from '@shared/agents';
import { startLoopbackServer } from '@testing/loopback-server';
import { afterAll, expect, test, vi } from 'vitest';

/**
 * Only codex has a usable version here: the leading v is dropped, while a number and null are
 * skipped.
 */
const CHANNELS = {
  harnesses: { codex: { plugin_version: 'v1.2.0' }, pi: { plugin_version: 7 }, zcode: null },
};
/**
 * The unnamed plug-in comes first to show that the choice goes by name, giving 1.3.0 and not
 * 0.1.0.
 */
const MARKETPLACE = { plugins: [{ version: '0.1.0' }, { name: 'quorindale-memory', version: '1.3.0' }] };

/** The first host's response. The second host always has the files. */
let firstHost: 'half' | 'a page' | 'refusal' = 'half';
let isOnline = true;
const documents = (url: string) => (url.includes('channels') ? CHANNELS : MARKETPLACE);
const hosts = await Promise.all([
  startLoopbackServer((_, response) => {
    if (firstHost === 'a page') return '<html></html>';
    // The response is left open, so the body stalls until the timeout aborts it.
    if (firstHost === 'half') response.write('{"harnesses":');
    else response.writeHead(404).end('{"harnesses":{}}');
  }),
  startLoopbackServer(({ url }, response) => {
    if (isOnline) return documents(url);
    response.destroy();
  }),
]);
process.env[PRODUCT_SETTINGS_VARIABLE] = JSON.stringify({
  documentationOrigins: hosts.map(({ origin }) => origin),
});
const { LatestPluginVersions, resolveLatestPluginVersionForAgent } = await import('./latest-plugin-versions');
afterAll(() => {
  for (const host of hosts) host.close();
});

// Only the requests to the first host time out, one for each document.
const timeout = AbortSignal.timeout.bind(AbortSignal);
let impatient = 2;
vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => timeout(impatient-- > 0 ? 100 : ms));

test.each(['half', 'a page', 'refusal'] as const)(
  'the second host serves when the first sends %s',
  async (result) => {
    firstHost = result;
    const versions = await new LatestPluginVersions().get(false);
    const latest = (id: AgentId, installerHarness?: string) =>
      resolveLatestPluginVersionForAgent({ id, installerHarness }, versions);
    expect([
      latest('codex', 'codex'),
      latest('claude-code', 'claude'),
      latest('pi'),
      latest('hollowmere'),
    ]).toEqual(['1.2.0', '1.3.0', undefined, undefined]);
  },
);

test('the last known versions are used while no host responds', async () => {
  const latest = new LatestPluginVersions();
  const known = await latest.get(false);
  // The first host still refuses, as set by the last case above, so now neither host gives a
  // document.
  isOnline = false;
  // Identity matters here: the failed refresh must keep the same map, with its entries for codex
  // and claude.
  expect(await latest.get(true)).toBe(known);
  expect(known.size).toBe(2);
});
