import { trimTrailingSlashes } from '@shared/slash-paths';
import { ApiPaths } from '../api-paths';
import type { FetchFunction } from '../kx-client';

/**
 * Where and for whom a request is made. Part of every key in the query cache, so that another connection
 * never sees this one's data; the opaque ids keep its secrets out of the keys.
 */
export interface RequestScope {
  service: string;
  credentials: RequestCredentials;
  identity: string;
  transport: string;
}

export const QueryKeys = {
  scope: (scope: RequestScope) => ['quorindale', scope] as const,
  listings: (scope: RequestScope) => [...QueryKeys.scope(scope), ApiPaths.fsLs] as const,
  directory: (scope: RequestScope, parameters: unknown) =>
    [...QueryKeys.listings(scope), parameters] as const,
  search: (scope: RequestScope, mode: string, parameters: unknown) =>
    [...QueryKeys.scope(scope), 'search', mode, parameters] as const,
};

/** Writes that invalidate everything cached for their scope. */
export const MutationPaths: ReadonlySet<string> = new Set([
  ApiPaths.fsMkdir,
  ApiPaths.fsMv,
  ApiPaths.fsCp,
  ApiPaths.fsRm,
  ApiPaths.packImport,
  ApiPaths.contentWrite,
  ApiPaths.snapshotRestore,
  ApiPaths.resources,
  ApiPaths.skills,
]);

/** How many requests of one path run at once within a scope; a path that isn't here has no limit. */
export type ConcurrencyTable = Readonly<Record<string, number>>;

export const RequestConcurrency: ConcurrencyTable = { [ApiPaths.fsLs]: 3 };

export function mergeConcurrency(defaults: ConcurrencyTable, overrides: ConcurrencyTable = {}) {
  if (Object.values(overrides).some((limit) => !Number.isSafeInteger(limit) || limit <= 0)) {
    throw new RangeError('requestConcurrency values must be positive integers');
  }
  return { ...defaults, ...overrides };
}

/** Normalises a service URL for comparison. */
export function normalizeServiceUrl(base = ''): string {
  const page = globalThis.location?.href ?? 'http://localhost/';
  return new URL(trimTrailingSlashes(base) || '/', page).href.replace(/\/$/, '');
}

const transports = new WeakMap<FetchFunction, number>();
let lastTransport = 0;

export function fetchSequenceNumber(fetch: FetchFunction): number {
  const number = transports.get(fetch) ?? ++lastTransport;
  transports.set(fetch, number);
  return number;
}
