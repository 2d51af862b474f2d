import type { ResolvedEmailProfile } from '@main/features/credentials/connection-profile';
import { type AutoReloginResult, ReloginAttempt, type ReloginServices } from './relogin-attempt';

/**
 * Signs accounts in again with their saved passwords; concurrent callers for an account share one attempt.
 */
export class WorkbenchAutoReloginManager {
  readonly #pending = new Map<string, Promise<AutoReloginResult>>();
  readonly #cooldownEnds = new Map<string, number>();
  readonly #generations = new Map<string, number>();

  constructor(private readonly services: ReloginServices) {}

  async tryRelogin(profile: ResolvedEmailProfile): Promise<AutoReloginResult> {
    const { id } = profile;
    if (!profile.autoRelogin) return { ok: false, noCredential: true };
    const running = this.#pending.get(id);
    if (running) return running;
    if (performance.now() < (this.#cooldownEnds.get(id) ?? 0)) {
      return { ok: false, cooldown: true, message: '自动重新登录暂缓重试，请稍后再试或手动重新登录' };
    }
    const generation = this.#generations.get(id);
    const attempt = new ReloginAttempt(this.services, profile, {
      isOvertaken: () => this.#generations.get(id) !== generation,
      coolDown: (ms) => this.#cooldownEnds.set(id, performance.now() + ms),
    }).run();
    this.#pending.set(id, attempt);
    return attempt.finally(() => {
      if (this.#pending.get(id) === attempt) this.#pending.delete(id);
    });
  }

  /** For a switch to an account whose session has expired. */
  async resolveExpiredSwitch(
    profileId: string,
    fallbackEmail: string,
  ): Promise<
    { ok: true; email: string } | { ok: false; email: string; message: string; needsRelogin: boolean }
  > {
    const { profiles } = this.services;
    const profile = await profiles.findEmailProfileById(profileId);
    if (!profile?.autoRelogin) {
      await profiles.updateEmailProfileMeta(profileId, { sessionExpired: true });
      const message = '该邮箱登录会话已过期，请重新登录';
      return { ok: false, email: fallbackEmail, message, needsRelogin: true };
    }
    const result = await this.tryRelogin(profile);
    if (result.ok) return result;
    const message = result.message ?? '自动重新登录失败，请重新登录';
    return { ok: false, email: fallbackEmail, message, needsRelogin: !result.networkError };
  }

  /** Discards the result of a running attempt and lets the next one start immediately. */
  invalidate(profileId: string): void {
    this.#generations.set(profileId, (this.#generations.get(profileId) ?? 0) + 1);
    this.#cooldownEnds.delete(profileId);
    this.#pending.delete(profileId);
  }
}
