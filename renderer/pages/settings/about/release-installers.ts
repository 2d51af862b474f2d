import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage, ReleaseDownloads, ReleaseDownloadsInfo } from '@shared/preferences';

export interface ReleaseInstallerRow {
  id: string;
  title: string;
  subtitle: string;
  format: string;
  url: string;
}

export function releaseInstallerList(
  language: InterfaceLanguage,
  downloads: ReleaseDownloads | null,
): ReleaseInstallerRow[] {
  if (!downloads) return [];
  const text = textIn(language);
  return [
    {
      id: 'mac-arm64',
      title: 'macOS (Apple Silicon)',
      format: '.dmg',
      subtitle: text('M 系列芯片 (arm64)', 'Apple Silicon (arm64)'),
      url: downloads.macArm64,
    },
    {
      id: 'mac-x64',
      title: 'macOS (Intel)',
      format: '.dmg',
      subtitle: text('Intel 芯片 (x64)', 'Intel Mac (x64)'),
      url: downloads.macX64,
    },
    {
      id: 'win-x64',
      title: 'Windows',
      format: '.exe',
      subtitle: text('64 位安装程序 (x64)', '64-bit Installer (x64)'),
      url: downloads.winX64,
    },
    {
      id: 'linux-x64-deb',
      title: 'Linux',
      format: '.deb',
      subtitle: 'Ubuntu / Debian (x64)',
      url: downloads.linuxX64Deb,
    },
  ];
}

/** Returns the downloadable release's version, or the running version until that is known. */
export const versionLabel = (info: ReleaseDownloadsInfo | undefined, runningVersion: string): string =>
  info?.version.trim() || runningVersion.trim();
