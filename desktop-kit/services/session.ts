import { Inject, Injectable, Optional } from '@nestjs/common';
import { CookieJar } from 'tough-cookie';
import { Headers, type RequestInit, type Response } from 'undici';
import { httpFetch } from './http-client';

export interface PartitionCookie {
  name: string;
  value: string;
  /** Seconds since 1970; absent for a cookie that ends with the session. */
  expirationDate?: number;
}

/** Persists each partition's cookies between runs, encrypted. */
export interface CookieJarStore {
  load(partition: string): Promise<string | null>;
  save(partition: string, text: string): Promise<void>;
}

/** Optional. Without a store, cookies are lost when the process exits. */
export const COOKIE_JAR_STORE = Symbol('cookie jar store');

@Injectable()
export class SystemSessionService {
  constructor(@Optional() @Inject(COOKIE_JAR_STORE) private readonly store?: CookieJarStore) {}

  /** Creates the session of a partition. The caller must cache it: there may be only one at a time. */
  async prepare(partition: string, _allowedPermissions: string[]): Promise<PartitionSession> {
    const saved = await this.store?.load(partition);
    return new PartitionSession(readJar(saved), async (text) => this.store?.save(partition, text));
  }
}

// Debounces saves, so that a burst of cookie renewals causes one write.
const SAVE_DELAY_MS = 1000;

/** An HTTP client with a cookie jar of its own that outlives the application. */
export class PartitionSession {
  #hasChanged = false;
  /** Incremented on each login and clear, so that cookies from earlier requests are ignored. */
  #generation = 0;
  #saving: NodeJS.Timeout | undefined;

  constructor(
    private readonly jar: CookieJar,
    private readonly save: (text: string) => Promise<void>,
  ) {}

  /**
   * Redirects are returned, not followed. Once a login has responded, late responses to earlier requests
   * can't replace or remove its cookies.
   */
  async fetch(url: string, init: RequestInit = {}, isLogin = false): Promise<Response> {
    const generation = this.#generation;
    const headers = new Headers(init.headers);
    headers.delete('cookie');
    const cookies = await this.jar.getCookieString(url);
    if (cookies) headers.set('cookie', cookies);

    const response = await httpFetch(url, { ...init, headers, redirect: 'manual' });
    const isOutdated = !isLogin && generation !== this.#generation;
    const received = isOutdated ? [] : response.headers.getSetCookie();
    for (const cookie of received) await this.jar.setCookie(cookie, url, { ignoreError: true });
    if (isLogin) this.#generation++;
    if (received.length) this.#changed();
    return response;
  }

  /** Returns the cookies that a request to this address would carry. */
  async getCookies({ url, name }: { url: string; name?: string }): Promise<PartitionCookie[]> {
    const cookies = await this.jar.getCookies(url);
    return cookies
      .filter((cookie) => name === undefined || cookie.key === name)
      .map((cookie) => {
        const expiry = cookie.expiryTime();
        return {
          name: cookie.key,
          value: cookie.value,
          ...(expiry !== undefined && Number.isFinite(expiry) && { expirationDate: expiry / 1000 }),
        };
      });
  }

  async flushCookies(): Promise<void> {
    clearTimeout(this.#saving);
    this.#saving = undefined;
    if (!this.#hasChanged) return;
    // Reset before awaiting, so that a change during the write triggers another one.
    this.#hasChanged = false;
    try {
      await this.save(JSON.stringify(this.jar.serializeSync()));
    } catch (error) {
      this.#hasChanged = true;
      throw error;
    }
  }

  async clearStorageData(): Promise<void> {
    this.#generation++;
    await this.jar.removeAllCookies();
    this.#changed();
  }

  #changed(): void {
    this.#hasChanged = true;
    this.#saving ??= setTimeout(() => {
      // The next change, or the flush on quit, retries.
      this.flushCookies().catch(() => {});
    }, SAVE_DELAY_MS).unref();
  }
}

function readJar(text: string | null | undefined): CookieJar {
  try {
    return text ? CookieJar.deserializeSync(text) : new CookieJar();
  } catch {
    return new CookieJar();
  }
}
