/*
 * Tests how a source is matched to an adapter, which adapter lists are refused and when warnings
 * are written. The source cases share one registry and compare only the name of the chosen
 * adapter, or undefined if there is none. The other two tests build registries of their own, since
 * they look at what happens during registration.
 */
import { expect, test, vi } from 'vitest';
import { ContentResource } from '../readers/content-resource';
import type { AdapterMatch, ViewerAdapter } from '../viewer-adapter';
import type { ViewerSource } from '../viewer-source';
import { createAdapterRegistry } from './adapter-registry';
import { resolveAdapter } from './resolve-adapter';

const adapter = (name: string, match: AdapterMatch): ViewerAdapter => ({
  name,
  match,
  mode: 'content-based',
  // Neither the registry nor resolveAdapter calls this; it only has to be a function to pass
  // checkAdapter.
  load: async () => ({ Component: () => null }),
});
const startsWithTag = (head: Uint8Array) => head[0] === 0x3c;
/**
 * `code` and `html` claim the same heads, so their order decides, and `markdown` repeats one key
 * in two cases, which a single adapter may do.
 */
const registry = createAdapterRegistry([
  adapter('code', { sniff: startsWithTag }),
  adapter('html', { sniff: startsWithTag }),
  adapter('text', { fileTypes: ['text'] }),
  adapter('table', { fileTypes: ['table'] }),
  adapter('markdown', { extensions: ['md', 'MD'], mimeTypes: ['text/markdown'] }),
]);
const bytes = (text: string, details = {}): ViewerSource => ({
  kind: 'bytes',
  bytes: Buffer.from(text),
  ...details,
});

// The control-byte pair brackets the 5% limit: 512 * 0.05 is 25.6, so 25 bytes pass as text and 26
// do not. In the address, the trailing slash and the query are ignored, which leaves `a b.MD`.
test.each<[string, ViewerSource, string | undefined]>([
  ['an explicit type before the name', bytes('', { name: 'a.md', fileType: 'XLSX' }), 'table'],
  [
    'a MIME type',
    { kind: 'file', file: new File([], 'a', { type: 'text/markdown; charset=utf-8' }) },
    'markdown',
  ],
  ['the extension of an address', { kind: 'url', url: 'https://a.test/a%20b.MD/?c.txt' }, 'markdown'],
  ['the first sniffer that claims it', bytes('<html>'), 'code'],
  ['an empty file', bytes(''), 'text'],
  ['a NUL byte', bytes('abc\0'.padEnd(600)), undefined],
  ['25 control bytes of 512', bytes('\x1b'.repeat(25).padEnd(512)), 'text'],
  ['26 control bytes of 512', bytes('\x1b'.repeat(26).padEnd(512)), undefined],
  ['a reference, which is never read', bytes('text', { mode: 'reference' }), undefined],
])('%s', async (_, source, name) => {
  expect((await resolveAdapter(registry, source, new ContentResource(source)))?.adapter.name).toBe(name);
});

test.each([
  [
    [adapter('a', { extensions: ['md'] }), adapter('b', { extensions: ['MD'] })],
    'conflict for "md" between "a" and "b"',
  ],
  [[adapter('a', { extensions: ['x'] }), adapter('a', { extensions: ['y'] })], 'adapters[0] and adapters[1]'],
  [[adapter('a', { extensions: ['x', '.md'] })], '"a".match.extensions[1]'],
  [[adapter('a', { fileTypes: [] })], 'at least one non-empty match dimension'],
])('a bad adapter list is refused (%#)', (adapters, message) => {
  expect(() => createAdapterRegistry(adapters)).toThrow(message);
});

test.each([
  ['development', 2],
  ['production', 0],
])('in %s, no adapters and an unknown file type give %i warnings', async (environment, count) => {
  // Two warnings are due outside production: one for the empty list, one for `cad`, which no
  // adapter claims.
  const settings = { environment, warn: vi.fn() };
  await resolveAdapter(
    createAdapterRegistry([], settings),
    bytes('', { fileType: 'cad' }),
    undefined,
    settings,
  );
  expect(settings.warn).toHaveBeenCalledTimes(count);
});
