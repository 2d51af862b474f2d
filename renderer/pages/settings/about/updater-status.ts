import { textIn } from '@renderer/language/pick-text';
import type { UpdaterState } from '@shared/desktop-kit-types';
import type { InterfaceLanguage } from '@shared/preferences';

export interface StatusLabel {
  text: string;
  colour?: 'blue' | 'green' | 'red';
}

/** Whether updates are unavailable because of how the application was built or installed. */
export const neverUpdates = ({ status }: UpdaterState): boolean =>
  status === 'disabled' || status === 'unsupported';

export function updaterStatusLabel(
  { status, latestVersion, downloadProgress }: UpdaterState,
  language: InterfaceLanguage,
): StatusLabel {
  const text = textIn(language);
  switch (status) {
    case 'checking':
      return { text: text('检查中…', 'Checking…') };
    case 'available':
      return {
        text: text(`发现新版本 v${latestVersion}`, `Update available v${latestVersion}`),
        colour: 'blue',
      };
    case 'downloading':
      return {
        text: text(`下载中 ${downloadProgress}%`, `Downloading ${downloadProgress}%`),
        colour: 'blue',
      };
    case 'downloaded':
      return {
        text: text(`已就绪 v${latestVersion}`, `Ready to install v${latestVersion}`),
        colour: 'green',
      };
    case 'up-to-date':
      return { text: text('已是最新版本', 'Up to date'), colour: 'green' };
    case 'disabled':
      return { text: text('本地开发构建', 'Development build') };
    case 'unsupported':
      return { text: text('当前安装方式不支持自动更新', 'Auto-update unsupported') };
    case 'error':
      return { text: text('检查失败', 'Check failed'), colour: 'red' };
    default:
      return { text: text('自动更新已启用', 'Auto-update enabled') };
  }
}
