import { productSettings } from '@config/product.config';
import { httpFetch } from '@desktop-kit/services/http-client';
import type { ReleaseDownloads, ReleaseDownloadsInfo } from '@shared/preferences';
import { trimTrailingSlashes } from '@shared/slash-paths';
import { type Fields, fieldsOf, isRecord, recordsIn } from '@shared/untyped-input';

/** The updater's description of the running build. Any field may be empty. */
export interface BuildIdentity {
  branch: string;
  buildId: string;
  projectId: string;
  currentVersion: string;
}

const {
  updateBranches: DEFAULT_JORVEK_BRANCHES,
  updateProjectId: DEFAULT_PROJECT_ID,
  updateCheckOrigin,
  releaseFilesUrl,
} = productSettings(process.env);

const DEFAULT_FETCH_TIMEOUT_MS = 5000;

/** Returns the installer links of the latest release, falling back to those of the running build. */
export async function resolveReleaseDownloads(
  identity: BuildIdentity,
  fetcher: typeof httpFetch = httpFetch,
  timeoutMs = DEFAULT_FETCH_TIMEOUT_MS,
): Promise<ReleaseDownloadsInfo> {
  const projectId = identity.projectId || DEFAULT_PROJECT_ID;
  const branches = [identity.branch, ...DEFAULT_JORVEK_BRANCHES].map((branch) => branch.trim());
  for (const branch of new Set(branches.filter(Boolean))) {
    const live = await askUpdateService(projectId, branch, fetcher, timeoutMs);
    if (live) return live;
  }
  const { buildId, currentVersion: version } = identity;
  const downloads = buildReleaseDownloadsFromBuild(buildId, projectId, version);
  if (downloads) return { source: 'current-build', version, buildId, downloads };
  return { source: 'fallback', version, buildId: '', downloads: null };
}

/** Returns null unless the manifest has a version and an https link for each of the four main installers. */
export function parseJorvekManifestDownloads(result: unknown): ReleaseDownloadsInfo | null {
  const { err_code, data: rawData } = fieldsOf(result);
  const data = fieldsOf(rawData);
  if (err_code !== 0 || !isRecord(data.manifest)) return null;

  const platforms = ['darwin', 'win32', 'linux'].map((name) => fieldsOf(fieldsOf(data.manifest)[name]));
  const version = firstText(platforms.map((platform) => platform.version));
  const buildId = firstText([data.buildId, ...platforms.map(({ extra }) => fieldsOf(extra).buildId)]);
  const [mac, win, linux] = platforms.map(({ urls }) => selectRegionUrlEntry(urls));
  const linuxLinks = fieldsOf(linux?.download_urls);
  const downloads: ReleaseDownloads = {
    macArm64: textOf(fieldsOf(mac?.download_urls).arm64),
    macX64: textOf(fieldsOf(mac?.download_urls).x64),
    winX64: textOf(fieldsOf(win?.download_urls).x64),
    linuxX64Deb: deriveLinuxX64DebUrl(linux, version),
  };
  if (!version || !Object.values(downloads).every(isHttpsLink)) return null;

  const [x64, arm64] = [textOf(linuxLinks.x64), textOf(linuxLinks.arm64)];
  if (isHttpsLink(x64) && !isDebianPackage(x64)) downloads.linuxX64AppImage = x64;
  if (isHttpsLink(arm64) && !isDebianPackage(arm64)) downloads.linuxArm64AppImage = arm64;
  return { source: 'jorvek-live', version, buildId, downloads };
}

function selectRegionUrlEntry(urls: unknown): Fields | undefined {
  const entries = recordsIn(urls);
  return entries.find(({ region }) => region === 'cn') ?? entries[0];
}

/** The manifest lists no Debian package: it is beside the AppImage, or below the release's base. */
export function deriveLinuxX64DebUrl(linux: Fields | undefined, version: string): string {
  const x64 = textOf(fieldsOf(linux?.download_urls).x64);
  const file = `Quorindale-${version}-linux-amd64.deb`;
  if (isHttpsLink(x64)) {
    if (isDebianPackage(x64)) return x64;
    return version && x64.slice(0, x64.lastIndexOf('/') + 1) + file;
  }
  const base = textOf(linux?.baseURL) || textOf(linux?.url);
  return isHttpsLink(base) && version ? `${trimTrailingSlashes(base)}/${version}/linux-x64/${file}` : '';
}

function buildReleaseDownloadsFromBuild(
  buildId: string,
  projectId: string,
  version: string,
): ReleaseDownloads | null {
  if (!buildId || !version || !releaseFilesUrl) return null;
  const base = [trimTrailingSlashes(releaseFilesUrl), projectId, buildId, version].join('/');
  const link = (folder: string, file: string) => `${base}/${folder}/Quorindale-${version}-${file}`;
  return {
    macArm64: link('darwin-arm64', 'mac-arm64.dmg'),
    macX64: link('darwin-x64', 'mac-x64.dmg'),
    winX64: link('win32-x64', 'win-x64.exe'),
    linuxX64Deb: link('linux-x64', 'linux-amd64.deb'),
    linuxX64AppImage: link('linux-x64', 'linux-x86_64.AppImage'),
    linuxArm64AppImage: link('linux-arm64', 'linux-arm64.AppImage'),
  };
}

async function askUpdateService(
  projectId: string,
  branch: string,
  fetcher: typeof httpFetch,
  timeoutMs: number,
): Promise<ReleaseDownloadsInfo | null> {
  if (!updateCheckOrigin) return null;
  const query = `pid=${encodeURIComponent(projectId)}&branch=${encodeURIComponent(branch)}&buildId=&uid=`;
  try {
    const response = await fetcher(`${updateCheckOrigin}/api/sdk/check_update?${query}`, {
      headers: { Accept: 'application/json' },
      signal: AbortSignal.timeout(timeoutMs),
    });
    return response.ok ? parseJorvekManifestDownloads(await response.json()) : null;
  } catch {
    return null;
  }
}

function textOf(value: unknown): string {
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : '';
  return typeof value === 'string' ? value.trim() : '';
}

function firstText(values: unknown[]): string {
  return values.map(textOf).find(Boolean) ?? '';
}

const isDebianPackage = (link: string) => link.toLowerCase().endsWith('.deb');

const isHttpsLink = (text: string) => /^https:\/\/\S+$/.test(text);
