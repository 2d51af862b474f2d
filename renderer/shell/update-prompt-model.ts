import { textIn } from '@renderer/language/pick-text';
import type { UpdaterState } from '@shared/desktop-kit-types';
import type { InterfaceLanguage } from '@shared/preferences';
import { clamp } from '@ui-base/numbers/clamp';

export type UpdaterPromptVariant = 'rail' | 'sidebar';

export interface UpdaterPromptModel {
  status: 'available' | 'downloading' | 'downloaded';
  /** The action that a click performs. */
  action: 'download' | 'install' | null;
  label: string;
  secondaryLabel: string | null;
  tooltip: string;
  /** 0 to 100. */
  progress: number;
}

/** Returns null while there is no update to act on. */
export function buildUpdaterPromptModel(
  state: UpdaterState | null,
  language: InterfaceLanguage,
  variant: UpdaterPromptVariant,
): UpdaterPromptModel | null {
  if (!state) return null;
  const text = textIn(language);
  const isRail = variant === 'rail';
  const version = formatVersionTag(state.latestVersion ?? '');

  switch (state.status) {
    case 'available':
      return {
        status: 'available',
        action: 'download',
        label: isRail
          ? text('有更新', 'Update')
          : version
            ? text(`发现新版本 ${version}`, `${version} available`)
            : text('发现新版本', 'Update available'),
        secondaryLabel: isRail ? null : text('下载更新', 'Download'),
        tooltip: version
          ? text(
              `发现新版本 ${version}，点击开始后台下载`,
              `Version ${version} is available. Click to download.`,
            )
          : text('发现新版本，点击开始后台下载', 'A new update is available. Click to download.'),
        progress: 0,
      };
    case 'downloading': {
      const progress = clampPercent(state.downloadProgress);
      return {
        status: 'downloading',
        action: null,
        label: isRail ? `${progress}%` : text('更新下载中', 'Downloading'),
        secondaryLabel: isRail ? null : `${progress}%`,
        tooltip: version
          ? text(`正在后台下载 ${version}（${progress}%）`, `Downloading ${version} (${progress}%)`)
          : text(`正在后台下载更新（${progress}%）`, `Downloading update (${progress}%)`),
        progress,
      };
    }
    case 'downloaded':
      return {
        status: 'downloaded',
        action: 'install',
        label: isRail
          ? text('重启更新', 'Restart')
          : version
            ? text(`${version} 已就绪 · 重启更新`, `${version} ready · Restart`)
            : text('新版本已就绪 · 重启更新', 'Update ready · Restart'),
        secondaryLabel: null,
        tooltip: version
          ? text(
              `${version} 已就绪，点击立即重启并安装更新`,
              `${version} is ready. Click to restart and install.`,
            )
          : text('新版本已就绪，点击立即重启并安装更新', 'Update is ready. Click to restart and install.'),
        progress: 100,
      };
    default:
      return null;
  }
}

/** Formats a version with exactly one leading "v". Returns null for an empty version. */
function formatVersionTag(version: string): string | null {
  const number = version.trim().replace(/^v+/i, '').trim();
  return number ? `v${number}` : null;
}

const clampPercent = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) ? clamp(Math.round(value), 0, 100) : 0;
