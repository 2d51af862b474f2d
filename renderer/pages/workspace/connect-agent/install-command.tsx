/*
 * Displays an install command and copies it on request. The page keeps the masked form, and the
 * whole key is put in at the moment of copying, so it doesn't enter the markup. A toast reports
 * how the copying went.
 */
import { useNotices } from '@renderer/components/actions/notices';
import { CopyIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import { writeClipboardText } from '@renderer/platform/clipboard/clipboard-writer';
import { withWholeKey } from '@shared/install-command-key';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button } from 'antd';

interface InstallCommandProps {
  /** The command with its key masked. */
  command: string;
  /**
   * May be absent while the key is unknown; the copied command then has a placeholder where the
   * key belongs.
   */
  apiKey?: string;
  language: InterfaceLanguage;
}

/** Shows an install command with the key masked, and copies it with the whole key. */
export function InstallCommand({ command, apiKey, language }: InstallCommandProps) {
  const text = textIn(language);
  const { toast } = useNotices();
  // The key is read from the current props at the click, so a command copied after a change of
  // connection doesn't carry the former key. Success and failure are the two arguments of one
  // then, so the warning answers a failed clipboard write and not an error from the success toast.
  const copy = () =>
    writeClipboardText(withWholeKey(command, apiKey)).then(
      () => toast('success', text('已复制命令到剪贴板', 'Command copied to clipboard')),
      () =>
        toast(
          'warning',
          text('复制失败，请手动选中命令复制', 'Copy failed. Please select and copy the command manually.'),
        ),
    );
  return (
    <div className="kx-connect-agent__command">
      <div className="kx-connect-agent__heading">
        <span>{text('命令行', 'Command Line')}</span>
        <Button type="text" size="small" icon={<CopyIcon size={14} />} onClick={copy}>
          {text('复制命令', 'Copy Command')}
        </Button>
      </div>
      <pre>{command}</pre>
    </div>
  );
}
