import { createKxClient } from '../create-kx-client';
import { IDENTITY_KEYS, identityHeaderRecord, resolveMergedIdentity } from '../identity';
import type { ApiRequest, FetchFunction, KxClient, RequestOptions } from '../kx-client';
import { mayHaveTakenEffect } from '../kx-client-error';
import { type ChangedUris, urisChangedBy } from './changed-uris';
import type { RequestScheduler } from './request-scheduler';
import {
  type ConcurrencyTable,
  fetchSequenceNumber,
  MutationPaths,
  normalizeServiceUrl,
  type RequestScope,
} from './request-scope';

interface Registration {
  options: RequestOptions;
  scheduler: RequestScheduler;
  concurrency: ConcurrencyTable;
}

const registrations = new WeakMap<KxClient, Registration>();

/**
 * Creates a client that resolves each request's scope, queues the request in it and invalidates it after
 * writes.
 */
export function createScopedClient(
  options: RequestOptions,
  scheduler: RequestScheduler,
  concurrency: ConcurrencyTable,
): KxClient {
  const run = async <T>(
    request: ApiRequest,
    send: (client: KxClient, request: ApiRequest) => Promise<T>,
  ): Promise<T> => {
    const effective = await mergeOptions(options, request.options);
    const scope = scopeOf(effective, scheduler);
    const plain = createKxClient(effective);
    const isWrite = request.method !== 'GET' && request.method !== 'HEAD';
    const refresh = () => {
      if (isWrite && MutationPaths.has(request.path))
        void scheduler.invalidate(scope, urisChangedBy(request));
    };
    try {
      const result = await scheduler.run(
        JSON.stringify([scope, request.path]),
        concurrency[request.path],
        () => send(plain, { ...request, options: undefined }),
        effective.signal,
      );
      refresh();
      return result;
    } catch (error) {
      // The server may have carried out a write whose response was lost.
      if (mayHaveTakenEffect(error)) refresh();
      throw error;
    }
  };

  const client: KxClient = {
    baseURL: options.baseURL ?? '',
    request: (request) => run(request, (plain, sent) => plain.request(sent)),
    requestEnvelope: (request) => run(request, (plain, sent) => plain.requestEnvelope(sent)),
    stream: (request) => run(request, (plain, sent) => plain.stream(sent)),
  };
  registrations.set(client, { options, scheduler, concurrency });
  return client;
}

export interface ResolvedScope {
  scope: RequestScope;
  /** A client pinned to this scope, even if the identity functions later return other values. */
  client: KxClient;
  options: RequestOptions;
  signal?: AbortSignal;
}

/** Resolves the scope of a client's next request, for use in a cache key. */
export async function resolveRequestScope(
  client: KxClient,
  requested: RequestOptions | undefined,
  scheduler: RequestScheduler,
): Promise<ResolvedScope> {
  const registered = registrations.get(client);
  const effective = await mergeOptions(registered?.options ?? { baseURL: client.baseURL }, requested);
  const { baseURL, credentials, signal, fetch, ...identity } = effective;
  return {
    scope: scopeOf(effective, scheduler),
    client: registered ? createScopedClient(effective, registered.scheduler, registered.concurrency) : client,
    options: { ...requested, ...identity, baseURL },
    signal,
  };
}

/** Lets a wrapper resolve scopes like the client that it wraps. */
export function inheritRegistration(from: KxClient, to: KxClient): KxClient {
  const registration = registrations.get(from);
  if (registration) registrations.set(to, registration);
  return to;
}

/** Refreshes the directory listings of the client's scope, after work that has ended on the server. */
export async function refreshListings(
  client: KxClient,
  requested?: RequestOptions,
  changed?: ChangedUris,
): Promise<void> {
  const registration = registrations.get(client);
  if (!registration) return;
  const { options, scheduler } = registration;
  scheduler.refreshListings(scopeOf(await mergeOptions(options, requested), scheduler), changed);
}

/** True if the identity may change between requests, in which case responses can't be cached. */
export function hasDynamicIdentity(client: KxClient, requested: RequestOptions = {}): boolean {
  const registered = registrations.get(client)?.options ?? {};
  return IDENTITY_KEYS.some((key) => typeof (requested[key] ?? registered[key]) === 'function');
}

/** Options that a request omits or sets to undefined fall back to the client's. */
async function mergeOptions(client: RequestOptions, request: RequestOptions = {}): Promise<RequestOptions> {
  return {
    baseURL: request.baseURL ?? client.baseURL ?? '',
    credentials: request.credentials ?? client.credentials ?? 'include',
    signal: request.signal ?? client.signal,
    fetch: request.fetch ?? client.fetch,
    ...(await resolveMergedIdentity(client, request)),
  };
}

function scopeOf(options: RequestOptions, scheduler: RequestScheduler): RequestScope {
  const identity = identityHeaderRecord(options as Parameters<typeof identityHeaderRecord>[0]);
  const fetch = options.fetch ?? (globalThis.fetch as FetchFunction);
  return {
    service: normalizeServiceUrl(options.baseURL),
    credentials: options.credentials ?? 'include',
    identity: scheduler.identity(JSON.stringify(identity)),
    transport: scheduler.identity(String(fetchSequenceNumber(fetch))),
  };
}
