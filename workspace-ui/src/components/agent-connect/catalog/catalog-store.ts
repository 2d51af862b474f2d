/*
 * Loads the agent catalog of one language and shares the result among the subscribed views. The
 * first subscription starts the load, and later ones join it, refresh a stale catalog or leave the
 * state alone. A foreground load shows its progress and failure, while a background load changes
 * the state only on success. One flag keeps loads from overlapping.
 */
import { type Observable, ValueStore } from '@ui-base/state/value-store';
import type { GuideAddresses } from '../guides/guide-addresses';
import type { GuideLanguage } from '../guides/guide-language';
import type { AgentConnectCatalog } from './agent-connect-catalog';
import { parseAgentConnectCatalog } from './parse-catalog';

export type AgentConnectLoadState =
  { status: 'loading' } | { status: 'failed' } | { status: 'ready'; catalog: AgentConnectCatalog };

export const AGENT_CONNECT_CATALOG_TTL_MS = 300_000;
const REQUEST_TIMEOUT_MS = 8000;

const LOADING: AgentConnectLoadState = { status: 'loading' };
const FAILED: AgentConnectLoadState = { status: 'failed' };

const stores = new Map<string, AgentConnectCatalogStore>();

/** Returns the store that all views of one language share. It lives as long as the page. */
export function agentConnectCatalogStore(language: GuideLanguage, addresses: GuideAddresses) {
  // The address is part of the key, so a host with another documentation site gets its own store.
  const key = `${addresses.agentDocs}/${language}`;
  const store = stores.get(key) ?? new AgentConnectCatalogStore(language, addresses);
  stores.set(key, store);
  return store;
}

/** Loads one language's catalog from the documentation site, or the built-in one if the site is unreachable. */
export class AgentConnectCatalogStore implements Observable<AgentConnectLoadState> {
  readonly #state = new ValueStore(LOADING);
  readonly #language: GuideLanguage;
  readonly #addresses: GuideAddresses;
  #subscribers = 0;
  #isLoading = false;
  #freshUntil = 0;

  constructor(language: GuideLanguage, addresses: GuideAddresses) {
    this.#language = language;
    this.#addresses = addresses;
  }

  /**
   * Reads `#state` during initialisation, so it must stay below that field.
   */
  readonly getSnapshot = this.#state.getSnapshot;

  readonly subscribe = (listener: () => void): (() => void) => {
    const unsubscribe = this.#state.subscribe(listener);
    this.#subscribers += 1;
    const { status } = this.getSnapshot();
    if (status === 'ready') {
      if (performance.now() >= this.#freshUntil) void this.#load('background');
    } else if (status === 'loading' || this.#subscribers === 1) {
      this.retry();
    }
    return () => {
      this.#subscribers -= 1;
      unsubscribe();
    };
  };

  /**
   * Has no effect while a load of either mode is running.
   */
  readonly retry = (): void => void this.#load('foreground');

  async #load(mode: 'foreground' | 'background'): Promise<void> {
    if (this.#isLoading) return;
    this.#isLoading = true;
    if (mode === 'foreground') this.#state.set(LOADING);
    try {
      const response = await this.#request();
      // Without a response, a refresh keeps the catalog on screen instead of swapping in the
      // built-in one. The freshness limit stays in the past, so the next subscription tries again.
      if (!response && mode === 'background') return;
      // The built-in catalog passes the same checks as a published one.
      const catalog = parseAgentConnectCatalog(await (response ? readJson(response) : this.#readBuiltin()));
      // Also applies to the built-in catalog, so the site is asked again only by a view that opens
      // at least 300 seconds later.
      this.#freshUntil = performance.now() + AGENT_CONNECT_CATALOG_TTL_MS;
      this.#state.set({ status: 'ready', catalog });
    } catch {
      // A failed refresh keeps the catalog that is on screen.
      if (mode === 'foreground') this.#state.set(FAILED);
    } finally {
      this.#isLoading = false;
    }
  }

  /** Resolves to undefined when the site doesn't respond. The timeout also covers reading the body. */
  async #request(): Promise<Response | undefined> {
    if (!this.#addresses.docs) return undefined;
    // Network errors, redirects and timeouts before the response arrives all become undefined. A
    // timeout while the body is read rejects in `readJson` instead, and so counts as a failure.
    return fetch(`${this.#addresses.agentDocs}/${this.#language}/agent-connect.v1.json`, {
      credentials: 'omit',
      redirect: 'error',
      signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    }).catch(() => undefined);
  }

  async #readBuiltin(): Promise<unknown> {
    // Imported on demand, since the module pulls in every guide text eagerly.
    const { builtinCatalog } = await import('./builtin-catalog');
    return builtinCatalog(this.#language, this.#addresses);
  }
}

function readJson(response: Response): Promise<unknown> {
  // `fetch` resolves for error statuses too. Throwing here makes them a failed load rather than a
  // reason to use the built-in catalog.
  if (!response.ok) throw new Error(`Agent Connect catalog: ${response.status}`);
  return response.json();
}
