import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { InterfaceLanguage } from '@shared/preferences';
import { useEffect } from 'react';

/** Tells why saved connections, machines or folders are missing, until the user closes it. */
export function UnreadableFilesNotice({ language }: { language: InterfaceLanguage }) {
  const { keepFailure } = useNotices();
  useEffect(() => {
    const text = textIn(language);
    const paths = new Set<string>();
    return DesktopApi.systemStatus.subscribeUnreadableFiles((path) => {
      paths.add(path);
      keepFailure({
        key: 'unreadable-files',
        title: text('部分已保存的数据无法读取', "Some saved data can't be read"),
        content: (
          <>
            {text(
              '以下文件已损坏或无法打开，因此部分数据缺失。保存新数据时，损坏的文件会在同一目录中留有副本。',
              "These files are damaged or can't be opened, so data is missing. When new data is saved, a copy of the damaged file stays in the same folder.",
            )}
            <pre>{[...paths].join('\n')}</pre>
          </>
        ),
      });
    });
  }, [language, keepFailure]);
  return null;
}
