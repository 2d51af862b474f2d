/*
 * Checks that a lazy catalog stays unbuilt until its first use, and that reading, freezing,
 * writing or deleting each builds it before taking effect.
 */
import { expect, test, vi } from 'vitest';
import { lazyCatalog } from './lazy-catalog';

type Catalog = Record<string, string>;

test.each<[string, (catalog: Catalog) => unknown, Catalog]>([
  ['reading', (catalog) => catalog.send, { send: 'Send' }],
  ['freezing', Object.freeze, { send: 'Send' }],
  ['writing', (catalog) => Object.assign(catalog, { send: 'Go' }), { send: 'Go' }],
  ['deleting', (catalog) => Reflect.deleteProperty(catalog, 'send'), {}],
])('%s builds the catalog first, and only once', (_, use, expected) => {
  const build = vi.fn((): Catalog => ({ send: 'Send' }));
  const catalog = lazyCatalog(build);
  expect(build).not.toHaveBeenCalled();
  use(catalog);
  expect(build).toHaveBeenCalled();
  // The spread reads the catalog again through the proxy, so the count below also covers later
  // reads.
  expect({ ...catalog }).toEqual(expected);
  expect(build).toHaveBeenCalledTimes(1);
});
