import type { ResolvedEmailProfile } from '@main/features/credentials/connection-profile';
import { type EmailProfiles, normalizeEmail } from '@main/features/credentials/email-profiles';
import type { Logger } from '@nestjs/common';
import { type LoginFailure, type LoginOutcome, postLogin } from './account-service';
import type { EmailSessionCheck, WorkbenchSessionClient } from './workbench-session-client';

export type AutoReloginResult = { ok: true; email: string } | ({ ok: false } & AutoReloginFailure);

export interface AutoReloginFailure {
  message?: string;
  /** The service could not be reached, or did not say who is signed in. */
  networkError?: true;
  cooldown?: true;
  /** The saved password was rejected and has been deleted. */
  permanentFailure?: true;
  /** A manual login, a removal or a cleared password came first. */
  cancelled?: true;
  noCredential?: true;
}

export interface ReloginServices {
  profiles: EmailProfiles;
  client: WorkbenchSessionClient;
  logger: Pick<Logger, 'log' | 'warn'>;
}

export interface AttemptControl {
  isOvertaken(): boolean;
  coolDown(ms: number): void;
}

/** The side effects of a failed login. */
interface Consequences {
  cooldownMs?: number;
  marksExpired?: boolean;
  forgetsPassword?: boolean;
  warning?: string;
}

const PERMANENT_AUTH_ERROR_CODES = [
  'AccountNotEligible',
  'EmailMismatch',
  'InvalidCredentials',
  'InvalidParameter',
  'LoginFailed',
  'PasswordMethodUnavailable',
];
const RATE_LIMIT_ERROR_CODES = [
  'LoginAttemptsLimited',
  'LoginTemporarilyLocked',
  'QuotaExceeded',
  'TooManyRequests',
];
const TRANSIENT_FAILURE_COOLDOWN_MS = 30_000;
const DEFAULT_RATE_LIMIT_COOLDOWN_MS = 60_000;

/** Signs one account in with its saved password, unless its partition is still signed in. */
export class ReloginAttempt {
  readonly #email: string;

  constructor(
    private readonly services: ReloginServices,
    private readonly profile: ResolvedEmailProfile,
    private readonly control: AttemptControl,
  ) {
    this.#email = normalizeEmail(profile.email);
  }

  /** Never throws. */
  async run(): Promise<AutoReloginResult> {
    const password = await this.services.profiles.getEmailPassword(this.profile.id);
    if (!password) return { ok: false, noCredential: true };
    try {
      return await this.#signIn(password);
    } catch (error) {
      const { message } = error as Error;
      this.services.logger.warn(`Auto re-login failed (${this.#email}): ${message}`);
      return this.#unreachable(`无法连接 Quorindale 认证服务：${message}`);
    }
  }

  async #signIn(password: string): Promise<AutoReloginResult> {
    const { client } = this.services;
    const partition = this.profile.sessionPartition;
    client.deleteCsrf(partition);
    const before = await client.fetchEmailSession(partition);
    if (!before.fetched) return this.#unreachable('无法连接 Quorindale 认证服务，请检查网络后重试');
    if (this.#isOurs(before)) return this.#succeed(before);
    if (!(await this.#isStillWanted())) return { ok: false, cancelled: true };

    const login = await this.#postLogin(password);
    if (login.kind === 'ok') return this.#confirm();
    if (login.kind === 'already-active') {
      const active = await client.fetchEmailSession(partition);
      if (this.#isOurs(active)) return this.#succeed(active);
    }
    return this.#refuse(login.result);
  }

  async #postLogin(password: string): Promise<LoginOutcome> {
    const { client } = this.services;
    const partition = this.profile.sessionPartition;
    const login = await postLogin(client, partition, this.#email, password);
    // The second try fetches a new token.
    return login.kind === 'csrf-invalid' ? postLogin(client, partition, this.#email, password) : login;
  }

  async #confirm(): Promise<AutoReloginResult> {
    const after = await this.services.client.fetchEmailSession(this.profile.sessionPartition);
    if (!after.fetched) return this.#unreachable('无法确认自动登录会话，请检查网络后重试');
    if (!after.info.authenticated) {
      const message = '自动重新登录会话未能确认，请重新登录';
      return this.#fail({ message }, { cooldownMs: TRANSIENT_FAILURE_COOLDOWN_MS, marksExpired: true });
    }
    if (after.info.email && !this.#isOurs(after)) {
      const message = '自动重新登录返回的账号与当前邮箱不一致，请重新登录';
      return this.#fail({ permanentFailure: true, message }, { forgetsPassword: true, marksExpired: true });
    }
    const result = await this.#succeed(after);
    if (result.ok) this.services.logger.log(`Auto re-login succeeded for ${this.#email}`);
    return result;
  }

  #refuse({ errorCode, message, retryAfterSeconds = 0 }: LoginFailure): Promise<AutoReloginResult> {
    if (PERMANENT_AUTH_ERROR_CODES.includes(errorCode)) {
      const advice = '自动重新登录失败（密码可能已变更），已清除保存的密码，请重新输入密码登录';
      return this.#fail(
        { permanentFailure: true, message: advice },
        {
          forgetsPassword: true,
          marksExpired: true,
          warning: `Auto re-login disabled for ${this.#email} after permanent auth error (${errorCode})`,
        },
      );
    }
    if (RATE_LIMIT_ERROR_CODES.includes(errorCode)) {
      return this.#fail(
        { cooldown: true, message },
        {
          cooldownMs: Math.max(retryAfterSeconds * 1000, DEFAULT_RATE_LIMIT_COOLDOWN_MS),
          marksExpired: true,
          warning: `Auto re-login rate-limited for ${this.#email} (${errorCode})`,
        },
      );
    }
    return this.#fail({ message }, { cooldownMs: TRANSIENT_FAILURE_COOLDOWN_MS, marksExpired: true });
  }

  /** On a network failure, retain both the password and the session. */
  #unreachable(message: string): Promise<AutoReloginResult> {
    return this.#fail({ networkError: true, message }, { cooldownMs: TRANSIENT_FAILURE_COOLDOWN_MS });
  }

  async #succeed({ info }: EmailSessionCheck): Promise<AutoReloginResult> {
    return (await this.#isStillWanted())
      ? { ok: true, email: info.email ?? this.#email }
      : { ok: false, cancelled: true };
  }

  async #fail(failure: AutoReloginFailure, consequences: Consequences): Promise<AutoReloginResult> {
    if (!(await this.#isStillWanted())) return { ok: false, cancelled: true };
    const { profiles, logger } = this.services;
    const { id } = this.profile;
    if (consequences.warning) logger.warn(consequences.warning);
    if (consequences.cooldownMs) this.control.coolDown(consequences.cooldownMs);
    const stillHolds = () => !this.control.isOvertaken();
    if (consequences.forgetsPassword) await profiles.clearEmailPassword(id, stillHolds);
    if (consequences.marksExpired) {
      await profiles.updateEmailProfileMeta(id, { sessionExpired: true }, stillHolds);
    }
    return { ok: false, ...failure };
  }

  /** A manual login, account removal or cleared password during the attempt cancels it. */
  async #isStillWanted(): Promise<boolean> {
    const { profiles, client } = this.services;
    const { id, sessionPartition } = this.profile;
    const current = await profiles.findEmailProfileById(id);
    if (!current && !(await profiles.findEmailProfileByPartition(sessionPartition))) {
      await client.clearCookies(sessionPartition);
    }
    return !this.control.isOvertaken() && current?.autoRelogin === true;
  }

  #isOurs({ info }: EmailSessionCheck): boolean {
    return info.authenticated && normalizeEmail(info.email ?? '') === this.#email;
  }
}
