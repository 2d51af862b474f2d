import { AUTH_PARTITION, type ResolvedEmailProfile } from '@main/features/credentials/connection-profile';
import type { CredentialsService } from '@main/features/credentials/credentials.service';
import {
  type EmailProfileInput,
  type EmailProfiles,
  normalizeEmail,
} from '@main/features/credentials/email-profiles';
import type { Logger } from '@nestjs/common';
import type { EmailLoginResult, ProfileSummary, SwitchOptions } from '@shared/connections';
import { postLogin } from './account-service';
import { discoverLegacyEmailProfile, resolveEmailLoginPartition } from './email-partitions';
import { HostedAccount } from './hosted-account';
import { WorkbenchAutoReloginManager } from './workbench-auto-relogin';
import type { EmailSessionCheck, WorkbenchSessionClient } from './workbench-session-client';

export type AccountSwitch =
  | { ok: true; email: string; message: string }
  | { ok: false; email: string; message: string; needsRelogin: boolean };

interface LoginChoice {
  /** Saves the password. */
  remembers: boolean;
  /** Makes the account the one in use. */
  activate: boolean;
}

const UNCONFIRMED: EmailLoginResult = {
  ok: false,
  errorCode: 'SessionInvalid',
  message: '登录会话未能确认，请检查网络或重试登录',
};

/** The accounts of the hosted service: one for each partition, signed in side by side. */
export class HostedAccounts {
  readonly relogin: WorkbenchAutoReloginManager;
  readonly #profiles: EmailProfiles;
  readonly #accounts = new Map<string, HostedAccount>();
  readonly #watchers = new Set<() => void>();
  #legacyDiscovery: Promise<void> | null = null;

  constructor(
    private readonly credentials: CredentialsService,
    private readonly client: WorkbenchSessionClient,
    private readonly logger: Logger,
  ) {
    this.#profiles = credentials.emailProfiles;
    this.relogin = new WorkbenchAutoReloginManager({ profiles: this.#profiles, client, logger });
  }

  /** Returns the account that a partition holds. */
  of(partition = AUTH_PARTITION): HostedAccount {
    const known = this.#accounts.get(partition);
    if (known) return known;
    const { client, logger, relogin } = this;
    const account = new HostedAccount(partition, {
      profiles: this.#profiles,
      client,
      logger,
      relogin,
      isInUse: async (candidate) => (await this.inUse())?.partition === candidate,
      onChanged: () => {
        for (const watcher of this.#watchers) watcher();
      },
    });
    this.#accounts.set(partition, account);
    return account;
  }

  /** Returns the active account, or null unless the e-mail mode is active. */
  async inUse(): Promise<HostedAccount | null> {
    const connection = await this.credentials.getActiveConnection();
    return connection.mode === 'email' ? this.of(connection.profile?.sessionPartition) : null;
  }

  /** Returns a function that unsubscribes. */
  watch(watcher: () => void): () => void {
    this.#watchers.add(watcher);
    return () => void this.#watchers.delete(watcher);
  }

  async login(address: string, password: string, choice: LoginChoice): Promise<EmailLoginResult> {
    const email = normalizeEmail(address);
    if (!email || !password) return { ok: false, message: '请输入邮箱和密码' };
    try {
      const check = async (partition: string) => (await this.of(partition).check()).info;
      const partition = await resolveEmailLoginPartition(
        email,
        this.#profiles,
        this.client.dataApiRoot,
        check,
      );
      return await this.#loginInto(this.of(partition), email, password, choice);
    } catch (error) {
      const { message } = error as Error;
      this.logger.warn(`Email login failed: ${message}`);
      return { ok: false, message: `无法连接 Quorindale 认证服务：${message}` };
    }
  }

  /** Makes a saved account the one in use, with its libraries and its default scope. */
  async switchTo(
    profile: ResolvedEmailProfile,
    { testOnly = false }: SwitchOptions = {},
  ): Promise<AccountSwitch> {
    const { id, email: savedEmail, sessionPartition: partition } = profile;
    const account = this.of(partition);
    const check = await account.check();
    const facts = `partition=${partition}, status=${check.httpStatus ?? 'none'}, errorCode=${check.errorCode ?? 'none'}`;
    if (!check.fetched) {
      this.logger.warn(`switchConnection failed to reach auth service (${facts})`);
      const message = '无法连接 Quorindale 认证服务，请检查网络后重试';
      return { ok: false, email: savedEmail, message, needsRelogin: false };
    }
    let email = check.info.email ?? savedEmail;
    const isRestored = !check.info.authenticated;
    // An expired account with a saved password is signed in only by the real switch.
    if (testOnly && (!isRestored || profile.autoRelogin)) return { ok: true, email, message: '' };
    if (isRestored) {
      this.logger.warn(
        `switchConnection confirmed unauthenticated email session (${facts}, ${cookieFacts(check)})`,
      );
      const login = await this.relogin.resolveExpiredSwitch(id, savedEmail);
      if (!login.ok) return login;
      email = login.email;
    }

    account.signedIn(email);
    await account.loadLibraries();
    // Activate last, so that no request sees the active account without its scope.
    const libraryName = account.selection?.libraryName || undefined;
    await this.#profiles.activateEmailProfile(id, { email, libraryName });
    if (!(await this.#profiles.findEmailProfileById(id))) {
      // The user has removed the account meanwhile.
      return { ok: false, email, message: '未找到对应连接配置', needsRelogin: false };
    }
    void account.reportActivity();
    const message = isRestored ? `已自动重新登录并切换至 ${email}` : `已切换至 ${email}`;
    return { ok: true, email, message };
  }

  /** Checks whether the active account is still signed in, and loads its missing details. */
  async refresh(profile: ResolvedEmailProfile | null): Promise<HostedAccount> {
    const account = this.of(profile?.sessionPartition);
    const check = account.authenticated ? null : await account.check();
    if (check?.fetched && !account.authenticated && profile?.autoRelogin) await account.recover();
    if (!account.authenticated) {
      if (profile) await this.#noteSignedOut(account, check);
      return account;
    }

    if (!profile && account.email) await this.#save(account, account.email);
    if (!account.libraries.length) await account.loadLibraries();
    const libraryName = account.selection?.libraryName || profile?.libraryName;
    if (profile && (profile.sessionExpired || libraryName !== profile.libraryName)) {
      await this.#profiles.updateEmailProfileMeta(profile.id, { sessionExpired: false, libraryName });
    }
    void account.reportActivity();
    return account;
  }

  /** Also resets the partition's state for the next login. */
  async signOut(partition = AUTH_PARTITION): Promise<void> {
    await this.of(partition).signOut();
    this.#accounts.delete(partition);
  }

  /** Checks once per run for a signed-in account without a saved profile. Never throws. */
  discoverLegacy(): Promise<void> {
    this.#legacyDiscovery ??= this.#discoverLegacy().catch((error: Error) => {
      this.logger.warn(`Legacy email session discovery failed: ${error.message}`);
    });
    return this.#legacyDiscovery;
  }

  async #discoverLegacy(): Promise<void> {
    // Without cookies nobody is signed in, and the service needn't be asked.
    if (!(await this.client.hasCookies(AUTH_PARTITION))) return;
    await discoverLegacyEmailProfile(
      this.#profiles,
      this.client.dataApiRoot,
      async (partition) => (await this.of(partition).check()).info,
      async () => (await this.credentials.getActiveConnection()).mode === 'email',
    );
  }

  async #noteSignedOut(account: HostedAccount, check: EmailSessionCheck | null): Promise<void> {
    const { fetched = false, httpStatus = 'none', errorCode = 'none' } = check ?? {};
    this.logger.warn(
      `Active email session unauthenticated on snapshot (partition=${account.partition}, fetched=${fetched}, ` +
        `status=${httpStatus}, errorCode=${errorCode}, ${cookieFacts(check)})`,
    );
    if (fetched) await account.expire();
  }

  async #loginInto(
    account: HostedAccount,
    email: string,
    password: string,
    choice: LoginChoice,
  ): Promise<EmailLoginResult> {
    let login = await postLogin(this.client, account.partition, email, password);
    if (login.kind === 'already-active' && !(await this.#profileOf(account))) {
      // The response to an earlier login was lost, so nobody can sign that session out. A new login also verifies
      // the password.
      await account.signOut();
      login = await postLogin(this.client, account.partition, email, password);
    }
    if (login.kind === 'error') return login.result;
    // Also fetches the new token after the old one was refused.
    const { fetched, info } = await account.check();
    if (!fetched) return UNCONFIRMED;
    const isOurs = info.authenticated && normalizeEmail(info.email ?? '') === email;
    if (login.kind === 'already-active' && isOurs) {
      // The service hasn't verified the password, so don't save it.
      if (!choice.remembers) return this.#finishLogin(account, info.email ?? email, choice);
      return {
        ok: false,
        errorCode: login.result.errorCode,
        message: '该邮箱当前仍处于登录状态，无法校验新输入的密码；请先退出登录后再重新登录并勾选保存密码',
      };
    }
    if (login.kind !== 'ok') return login.result;
    if (!info.authenticated) return UNCONFIRMED;
    if (info.email && !isOurs) {
      return { ok: false, errorCode: 'EmailMismatch', message: '返回的会话邮箱与登录邮箱不一致，请重试' };
    }
    return this.#finishLogin(account, info.email ?? email, choice, password);
  }

  #profileOf({ partition }: HostedAccount): Promise<ResolvedEmailProfile | null> {
    return this.#profiles.findEmailProfileByPartition(partition);
  }

  async #finishLogin(
    account: HostedAccount,
    email: string,
    { remembers, activate }: LoginChoice,
    password?: string,
  ): Promise<EmailLoginResult> {
    // Cancel any automatic login: failing with the old password would delete the new one.
    const known = await this.#profiles.findEmailProfileByEmail(email);
    if (known) this.relogin.invalidate(known.id);
    account.signedIn(email);
    await account.loadLibraries();
    const profile = await this.#save(account, email, { password, rememberPassword: remembers, activate });
    return { ok: true, email, profileId: profile.id, autoReloginEnabled: profile.autoRelogin === true };
  }

  #save(
    { partition, selection }: HostedAccount,
    email: string,
    choice: Pick<EmailProfileInput, 'password' | 'rememberPassword' | 'activate'> = {},
  ): Promise<ProfileSummary> {
    return this.#profiles.saveEmailProfile({
      ...choice,
      email,
      baseUrl: this.client.dataApiRoot,
      libraryName: selection?.libraryName || undefined,
      selection: selection ?? undefined,
      sessionPartition: partition,
    });
  }
}

function cookieFacts(check: EmailSessionCheck | null): string {
  const { memberCookiePresent = 'unknown', memberCookieExpiresAt = 'none' } = check ?? {};
  return `memberCookiePresent=${memberCookiePresent}, memberCookieExpiresAt=${memberCookieExpiresAt}`;
}
