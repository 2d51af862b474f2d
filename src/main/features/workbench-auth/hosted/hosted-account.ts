import type { EmailProfileMeta } from '@main/features/credentials/email-profiles';
import type { ActivityReportResult, MemberLibrary, ScopeSelection } from '@shared/connections';
import { postLogout, postReportSessionActivity } from './account-service';
import type { ReloginServices } from './relogin-attempt';
import type { WorkbenchAutoReloginManager } from './workbench-auto-relogin';
import { fetchMemberLibrariesTree, type MemberCall, postMember } from './workbench-member-api';
import type { EmailSessionCheck } from './workbench-session-client';

export interface HostedServices extends ReloginServices {
  relogin: WorkbenchAutoReloginManager;
  /** Whether the account of a partition is the one in use. */
  isInUse(partition: string): Promise<boolean>;
}

const SESSION_ACTIVITY_MIN_INTERVAL_MS = 30_000;

/**
 * An account of the hosted service during this run: whether it is signed in, its libraries and the
 * chosen scope. What a request learns of its account is noted here, whichever account is active then.
 */
export class HostedAccount {
  /** Undefined until the service has said it. */
  authenticated: boolean | undefined;
  email: string | undefined;
  libraries: MemberLibrary[] = [];
  selection: ScopeSelection | null = null;

  #signIns = 0;
  #hasAskedForLibraries = false;
  #loading: ReturnType<typeof fetchMemberLibrariesTree> | null = null;
  #report: Promise<ActivityReportResult> | null = null;
  #lastReportAt = 0;

  constructor(
    readonly partition: string,
    private readonly services: HostedServices,
  ) {}

  /** Grows with every login, so that news of an earlier session can be told from those of this one. */
  get signIns(): number {
    return this.#signIns;
  }

  signedIn(email: string): void {
    this.#signIns++;
    this.#hasAskedForLibraries = false;
    this.#lastReportAt = 0;
    this.authenticated = true;
    this.email = email;
  }

  async check(): Promise<EmailSessionCheck> {
    const since = this.#signIns;
    const check = await this.services.client.fetchEmailSession(this.partition);
    if (check.fetched && since === this.#signIns) {
      this.authenticated = check.info.authenticated;
      this.email = check.info.email;
    }
    return check;
  }

  /**
   * Makes sure that somebody is signed in before a request is made. True when that took a new login;
   * raises when it can't be had.
   */
  async ensureSignedIn(): Promise<boolean> {
    if (this.authenticated) return false;
    // After a start nothing is known yet, and the network's silence is no expiry.
    if (this.authenticated === undefined && !(await this.check()).fetched) {
      throw new Error('无法连接 Quorindale 认证服务，请检查网络后重试');
    }
    const isRestored = !this.authenticated && (await this.recover());
    if (!this.authenticated) throw new Error('请先登录或连接 Quorindale 服务');
    return isRestored;
  }

  /** Signs in again with the saved password, unless somebody has signed in since. */
  async recover(since = this.#signIns): Promise<boolean> {
    if (since !== this.#signIns) return this.authenticated === true;
    const { profiles, relogin } = this.services;
    const profile = await profiles.findEmailProfileByPartition(this.partition);
    if (!profile?.autoRelogin) {
      await this.expire(since);
      return this.authenticated === true;
    }

    const result = await relogin.tryRelogin(profile);
    // All who wait for the same login come here; the first one notes it.
    if (since !== this.#signIns) return this.authenticated === true;
    if (!result.ok) {
      this.authenticated = false;
      this.email = undefined;
      return false;
    }
    this.signedIn(result.email);
    const verifiedAt = new Date().toISOString();
    await this.#note(profile.id, { email: result.email, sessionExpired: false, verifiedAt });
    return true;
  }

  /** Notes that the session of that login is over. */
  async expire(since = this.#signIns): Promise<void> {
    if (since !== this.#signIns) return;
    this.authenticated = false;
    this.email = undefined;
    const profile = await this.services.profiles.findEmailProfileByPartition(this.partition);
    if (!profile || profile.sessionExpired || since !== this.#signIns) return;
    await this.#note(profile.id, { sessionExpired: true });
  }

  readonly callMember: MemberCall = async (action, payload) => {
    const { client, logger } = this.services;
    let since = this.#signIns;
    const result = await postMember(client, action, payload, {
      partition: this.partition,
      recoverSession: async () => {
        const isRecovered = await this.recover(since);
        since = this.#signIns;
        return isRecovered;
      },
      onSessionInvalid: async () => {
        logger.warn(`Member API ${action} returned SessionInvalid (partition=${this.partition})`);
        await this.expire(since);
      },
    });
    if (this.authenticated) void this.reportActivity();
    return result;
  };

  /** A renewal also goes back to the default scope. A failure keeps what is known. */
  async loadLibraries(renewsScope = false): Promise<MemberLibrary[]> {
    if (!this.authenticated) return [];
    this.#hasAskedForLibraries = true;
    this.#loading ??= fetchMemberLibrariesTree(this.callMember).finally(() => {
      this.#loading = null;
    });
    try {
      const { libraries, defaultSelection } = await this.#loading;
      this.libraries = libraries;
      if (renewsScope || !this.selection) this.selection = defaultSelection;
    } catch (error) {
      this.services.logger.warn(`loadMemberLibraries failed: ${(error as Error).message}`);
    }
    return this.libraries;
  }

  /** The scope for a request. The first one after a login or a start waits until it is known. */
  async currentSelection(): Promise<ScopeSelection | null> {
    const isOnItsWay = !this.#hasAskedForLibraries || this.#loading !== null;
    if (!this.selection && isOnItsWay) await this.loadLibraries();
    return this.selection;
  }

  /** Takes a scope only when it names what is loaded. */
  selectScope({ libraryId, spaceId, userId }: ScopeSelection): void {
    const library = this.libraries.find(({ id }) => id === libraryId);
    const space = library?.spaces.find(({ id }) => id === spaceId);
    const user = space?.users.find(({ id }) => id === userId);
    if (!library || !space || !user) return;
    this.selection = {
      libraryId,
      libraryName: library.name,
      spaceId,
      spaceName: space.name,
      userId,
      userName: user.name,
    };
  }

  /** At most every 30 s, and one at a time. */
  async reportActivity(force = false): Promise<ActivityReportResult> {
    if (!this.authenticated) return { ok: false, skipped: true };
    if (!force && Date.now() - this.#lastReportAt < SESSION_ACTIVITY_MIN_INTERVAL_MS) {
      return { ok: true, skipped: true };
    }
    this.#lastReportAt = Date.now();
    this.#report ??= this.#sendReport().finally(() => {
      this.#report = null;
    });
    return this.#report;
  }

  /** The cookies go whatever the service answers. */
  async signOut(): Promise<void> {
    const { client, logger } = this.services;
    this.#signIns++;
    this.authenticated = false;
    this.email = undefined;
    await postLogout(client, this.partition, logger);
    client.deleteCsrf(this.partition);
    await client.clearCookies(this.partition);
  }

  /** A note that can't be written is no reason to fail a request. */
  async #note(profileId: string, meta: EmailProfileMeta): Promise<void> {
    const { profiles, logger } = this.services;
    const since = this.#signIns;
    const stillHolds = () => since === this.#signIns;
    await profiles.updateEmailProfileMeta(profileId, meta, stillHolds).catch((error: Error) => {
      logger.warn(`Failed to update the email profile: ${error.message}`);
    });
  }

  async #sendReport(): Promise<ActivityReportResult> {
    const { client, logger, isInUse } = this.services;
    const since = this.#signIns;
    const result = await postReportSessionActivity(client, this.partition, logger);
    if (result.errorCode !== 'SessionInvalid' || !(await isInUse(this.partition))) return result;
    logger.warn(`Email session invalidated during ReportSessionActivity (partition=${this.partition})`);
    return (await this.recover(since)) ? { ok: true } : result;
  }
}
