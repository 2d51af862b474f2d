import { SystemExternalService } from '@desktop-kit/services/external';
import { setInterfaceLanguage } from '@desktop-kit/services/interface-language';
import { DesktopRuntimeEnvironment } from '@desktop-kit/services/runtime-environment';
import { JorvekUpdaterService } from '@desktop-kit/services/updater';
import { Inject, Injectable, Logger, type OnModuleInit, Optional } from '@nestjs/common';
import type { DesktopPreferences, ReleaseDownloadsInfo } from '@shared/preferences';
import { fieldsOf } from '@shared/untyped-input';
import { resolveReleaseDownloads } from './release-downloads';
import { changePreferences, preferencesFile } from './stored-preferences';

const RELEASE_DOWNLOADS_CACHE_TTL_MS = 5 * 60 * 1000;

@Injectable()
export class PreferencesService implements OnModuleInit {
  #logger = new Logger(PreferencesService.name);
  #file;
  #current?: Promise<DesktopPreferences>;
  #liveRelease?: { info: ReleaseDownloadsInfo; fetchedAt: number };

  constructor(
    @Inject(SystemExternalService) private readonly external: SystemExternalService,
    @Optional() @Inject(DesktopRuntimeEnvironment) private readonly environment?: DesktopRuntimeEnvironment,
    @Optional() @Inject(JorvekUpdaterService) private readonly updater?: JorvekUpdaterService,
  ) {
    this.#file = preferencesFile(environment?.userDataPath);
  }

  /** Sets the interface's language before other services start work whose failures they word. */
  async onModuleInit(): Promise<void> {
    await this.get();
  }

  /** Returns a copy, which the caller may modify. */
  async get(): Promise<DesktopPreferences> {
    this.#current ??= this.#file.read();
    const current = await this.#current;
    setInterfaceLanguage(current.language);
    return { ...current };
  }

  /** If the write fails, the change still applies until the application exits. */
  async update(change: unknown): Promise<DesktopPreferences> {
    this.#current = this.get().then((current) => changePreferences(current, fieldsOf(change)));
    const next = await this.#current;
    setInterfaceLanguage(next.language);
    try {
      await this.#file.update(() => next);
    } catch (error) {
      this.#logger.warn(`Failed to persist preferences: ${error instanceof Error ? error.message : error}`);
    }
    return { ...next };
  }

  async openExternal(url: string): Promise<{ ok: true }> {
    const scheme = URL.canParse(url) ? new URL(url).protocol : '';
    if (scheme !== 'http:' && scheme !== 'https:') throw new Error('Only http and https links can be opened');
    await this.external.openUrl(url);
    return { ok: true };
  }

  async getReleaseDownloads(): Promise<ReleaseDownloadsInfo> {
    const cached = this.#liveRelease;
    if (cached && performance.now() - cached.fetchedAt < RELEASE_DOWNLOADS_CACHE_TTL_MS) return cached.info;
    const build = this.updater?.getState();
    const info = await resolveReleaseDownloads({
      branch: build?.branch ?? '',
      buildId: build?.buildId ?? '',
      projectId: build?.projectId ?? '',
      currentVersion: build?.currentVersion || this.environment?.version || '',
    });
    if (info.source === 'jorvek-live') this.#liveRelease = { info, fetchedAt: performance.now() };
    return info;
  }
}
