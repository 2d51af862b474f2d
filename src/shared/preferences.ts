export type InterfaceLanguage = 'zh-CN' | 'en-US';
export type ThemePreference = 'light' | 'dark' | 'system';

export interface DesktopPreferences {
  language: InterfaceLanguage;
  onboardingCompleted: boolean;
  theme: ThemePreference;
}

export const DEFAULT_PREFERENCES: Readonly<DesktopPreferences> = {
  language: 'zh-CN',
  onboardingCompleted: false,
  theme: 'light',
};

export interface ReleaseDownloads {
  macArm64: string;
  macX64: string;
  winX64: string;
  linuxX64Deb: string;
  linuxX64AppImage?: string;
  linuxArm64AppImage?: string;
}

export interface ReleaseDownloadsInfo {
  source: 'jorvek-live' | 'current-build' | 'fallback';
  version: string;
  buildId: string;
  downloads: ReleaseDownloads | null;
}
