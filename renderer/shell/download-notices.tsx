import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { InterfaceLanguage } from '@shared/preferences';
import { useEffect } from 'react';

// Long enough to read a path.
const SECONDS = 6;

/** Says where a downloaded file is. The browser's own list of downloads isn't shown. */
export function DownloadNotices({ language }: { language: InterfaceLanguage }) {
  const { toast } = useNotices();
  useEffect(() => {
    const text = textIn(language);
    return DesktopApi.window.subscribeDownloads(({ ok, name, folder }) => {
      if (!ok) return toast('error', text(`“${name}”未能保存`, `“${name}” could not be saved`), SECONDS);
      const place = folder || text('浏览器的下载文件夹', "the browser's download folder");
      toast('success', text(`“${name}”已保存到 ${place}`, `“${name}” was saved to ${place}`), SECONDS);
    });
  }, [language, toast]);
  return null;
}
