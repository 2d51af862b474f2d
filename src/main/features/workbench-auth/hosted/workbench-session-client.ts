import type { PartitionSession, SystemSessionService } from '@desktop-kit/services/session';
import { runSerially } from '@desktop-kit/system/run-serially';
import { PROD_HOSTED_QUORINDALE_ORIGIN } from '@main/features/credentials/server-address';
import { withHeadTimeout } from '@main/shared/head-timeout';
import { raceWithTimeout } from '@main/shared/race-with-timeout';
import type { Logger } from '@nestjs/common';
import type { EmailSessionInfo } from '@shared/connections';
import { fieldsOf, textField } from '@shared/untyped-input';
import type { RequestInit, Response } from 'undici';
import { type HostedResult, readHostedResult } from './hosted-result';

export interface EmailSessionCheck {
  /** True when the service reported the sign-in state. */
  fetched: boolean;
  httpStatus?: number;
  errorCode?: string;
  info: EmailSessionInfo;
  memberCookiePresent?: boolean;
  memberCookieExpiresAt?: string;
}

export interface HostedRequest extends RequestInit {
  /** Null disables the timeout. */
  headTimeoutMs?: number | null;
  isLogin?: boolean;
}

const MEMBER_COOKIE_NAME = '__Host-kxauth_members';
const REQUEST_TIMEOUT_MS = 15_000;
const SHUTDOWN_FLUSH_LIMIT_MS = 2000;

/** An http or https address replaces the hosted origin, for development and tests. */
function resolveWorkbenchOrigin(override = process.env.KX_DESKTOP_WORKBENCH_ORIGIN ?? ''): string {
  const url = URL.canParse(override.trim()) ? new URL(override.trim()) : null;
  return url && /^https?:$/.test(url.protocol) ? url.origin : PROD_HOSTED_QUORINDALE_ORIGIN;
}

/**
 * The HTTP client for the hosted service. Each partition has cookies and a CSRF token of its own and holds at
 * most one signed-in account.
 */
export class WorkbenchSessionClient {
  readonly #sessions = new Map<string, Promise<PartitionSession>>();
  readonly #csrfTokens = new Map<string, string>();
  readonly #checks = new Map<string, Promise<EmailSessionCheck>>();

  constructor(
    private readonly kitSessions: SystemSessionService,
    private readonly logger: Pick<Logger, 'warn'>,
  ) {}

  get authBase(): string {
    return `${resolveWorkbenchOrigin()}/quorindale/auth/api/quorindale/auth`;
  }

  get memberApiBase(): string {
    return `${resolveWorkbenchOrigin()}/quorindale/api/quorindale`;
  }

  get dataApiRoot(): string {
    return `${resolveWorkbenchOrigin()}/quorindale`;
  }

  getCsrf(partition: string): string {
    return this.#csrfTokens.get(partition) ?? '';
  }

  deleteCsrf(partition: string): void {
    this.#csrfTokens.delete(partition);
  }

  /** Returns the cached CSRF token or fetches one. Empty if the service provides none. */
  async ensureCsrf(partition: string): Promise<string> {
    if (!this.getCsrf(partition)) await this.fetchEmailSession(partition);
    return this.getCsrf(partition);
  }

  getSession(partition: string): Promise<PartitionSession> {
    const known = this.#sessions.get(partition);
    if (known) return known;
    const preparing = this.kitSessions.prepare(partition, []);
    this.#sessions.set(partition, preparing);
    preparing.catch(() => this.#sessions.delete(partition));
    return preparing;
  }

  /** The timeout covers the response headers, not the body. */
  async authFetch(partition: string, url: string, request: HostedRequest = {}): Promise<Response> {
    const { headTimeoutMs = REQUEST_TIMEOUT_MS, isLogin, signal, ...init } = request;
    const session = await this.getSession(partition);
    if (headTimeoutMs === null) return session.fetch(url, { ...init, signal });
    return withHeadTimeout(headTimeoutMs, signal, (limited) =>
      session.fetch(url, { ...init, signal: limited }, isLogin),
    );
  }

  /** Sends an action of the account service or of the member API. */
  async postAction(partition: string, url: string, payload: object, isLogin = false): Promise<Response> {
    const csrfToken = await this.ensureCsrf(partition);
    const request = {
      isLogin,
      method: 'POST',
      body: JSON.stringify(payload),
      headers: {
        Accept: 'application/json',
        'Content-Type': 'application/json',
        ...(csrfToken && { 'X-CSRF-Token': csrfToken }),
      },
    };
    if (!isLogin) return this.authFetch(partition, url, request);
    // Drop the shared session check, so that later callers see the result of this login.
    this.#checks.delete(partition);
    return this.#inTurn(partition, () => this.authFetch(partition, url, request));
  }

  /** Stores the CSRF token from a response. */
  storeCsrf(partition: string, { result }: HostedResult): void {
    const token = textField(result, 'CSRFToken');
    if (token) this.#csrfTokens.set(partition, token);
  }

  /** Fetches the sign-in state. Concurrent callers share one request. Never throws. */
  fetchEmailSession(partition: string): Promise<EmailSessionCheck> {
    const running = this.#checks.get(partition);
    if (running) return running;
    const check = this.#askForSession(partition);
    this.#checks.set(partition, check);
    return check;
  }

  async #askForSession(partition: string): Promise<EmailSessionCheck> {
    let reply: HostedResult;
    try {
      const request = { headers: { Accept: 'application/json' } };
      const ask = () => this.authFetch(partition, `${this.authBase}/GetSession`, request);
      const response = await this.#inTurn(partition, ask).finally(() => this.#checks.delete(partition));
      reply = await readHostedResult(response);
    } catch (error) {
      this.logger.warn(`GetSession failed (${partition}): ${(error as Error).message}`);
      return { fetched: false, info: this.#sessionInfo(partition, false) };
    }

    this.storeCsrf(partition, reply);
    const { result, status: httpStatus, code: errorCode } = reply;
    const isSignedIn = result.Authenticated === true;
    const info = this.#sessionInfo(partition, isSignedIn, textField(fieldsOf(result.Principal), 'Email'));
    const check = { httpStatus, errorCode, info };
    if (isSignedIn) return { fetched: true, ...check };
    if (result.Authenticated === false || errorCode === 'SessionInvalid') {
      return { fetched: true, ...check, ...(await this.#inspectMemberCookie(partition)) };
    }
    this.logger.warn(
      `GetSession unexpected response (${partition}): status=${httpStatus}, errorCode=${errorCode ?? 'none'}`,
    );
    return { fetched: false, ...check };
  }

  async hasCookies(partition: string): Promise<boolean> {
    const session = await this.getSession(partition);
    return (await session.getCookies({ url: this.authBase })).length > 0;
  }

  async flushCookies(partition: string): Promise<void> {
    try {
      await (await this.getSession(partition)).flushCookies();
    } catch (error) {
      this.logger.warn(`Failed to flush auth cookies: ${(error as Error).message}`);
    }
  }

  /** Called on quit. Each flush has a timeout, so no partition delays the exit for long. */
  async flushAllCookies(): Promise<void> {
    const flushes = [...this.#sessions.keys()].map((partition) =>
      raceWithTimeout(this.flushCookies(partition), SHUTDOWN_FLUSH_LIMIT_MS),
    );
    await Promise.all(flushes);
  }

  async clearCookies(partition: string): Promise<void> {
    try {
      const session = await this.getSession(partition);
      await session.clearStorageData();
      await session.flushCookies();
    } catch (error) {
      this.logger.warn(`Failed to clear auth session cookies (${partition}): ${(error as Error).message}`);
    }
  }

  /**
   * Serialises session requests. A check without a session starts an anonymous one, whose cookies would
   * overwrite those of a concurrent login or check.
   */
  #inTurn(partition: string, send: () => Promise<Response>): Promise<Response> {
    return runSerially(`session ${partition}`, send);
  }

  #sessionInfo(partition: string, authenticated: boolean, email?: string): EmailSessionInfo {
    return {
      authenticated,
      checkedAt: new Date().toISOString(),
      ...(this.getCsrf(partition) && { csrfToken: '[present]' }),
      ...(authenticated && email && { email }),
    };
  }

  /** Reads only the cookie's presence and expiry, to diagnose why a session ended. */
  async #inspectMemberCookie(
    partition: string,
  ): Promise<Pick<EmailSessionCheck, 'memberCookiePresent' | 'memberCookieExpiresAt'>> {
    const session = await this.getSession(partition);
    const [cookie] = await session.getCookies({ name: MEMBER_COOKIE_NAME, url: resolveWorkbenchOrigin() });
    if (!cookie) return { memberCookiePresent: false };
    const expiry = cookie.expirationDate;
    return {
      memberCookiePresent: true,
      memberCookieExpiresAt: expiry === undefined ? 'session' : new Date(expiry * 1000).toISOString(),
    };
  }
}
