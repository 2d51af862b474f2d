import { textIn } from '@renderer/language/pick-text';
import { writeClipboardText } from '@renderer/platform/clipboard/clipboard-writer';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { InterfaceLanguage } from '@shared/preferences';
import { useMomentary } from '@ui-base/state/use-momentary';
import { useMounted } from '@ui-base/state/use-mounted';
import { useState } from 'react';

const COPIED_MS = 2000;

/** Fetches the connection's API key on the first reveal or copy. The key lives only as long as the component. */
export function useApiKey(language: InterfaceLanguage) {
  const text = textIn(language);
  const [apiKey, setApiKey] = useState<string>();
  const [isRevealed, setRevealed] = useState(false);
  const [running, setRunning] = useState<'reveal' | 'copy'>();
  const [error, setError] = useState<string>();
  const [copied = false, setCopied] = useMomentary<boolean>(COPIED_MS);
  const isMounted = useMounted();

  const withKey = async (
    action: 'reveal' | 'copy',
    failureText: string,
    use?: (key: string) => Promise<void>,
  ) => {
    setRunning(action);
    setError(undefined);
    try {
      const key = apiKey ?? (await DesktopApi.workbench.agentConnectContext())?.apiKey;
      // The connection has changed meanwhile, so this may be the key of the one before.
      if (!isMounted.current) return;
      if (!key) {
        throw new Error(
          text('当前连接暂未获取到可用的 API Key', 'This connection has no usable API Key yet'),
        );
      }
      setApiKey(key);
      await use?.(key);
    } catch (failure) {
      setError((failure as Error).message || failureText);
      if (action === 'reveal') setRevealed(false);
    } finally {
      setRunning(undefined);
    }
  };

  return {
    revealedKey: isRevealed ? apiKey : undefined,
    running,
    error,
    copied,
    reveal() {
      // Set before the request, so that closing the card meanwhile takes it back.
      setRevealed(true);
      return withKey('reveal', text('获取 API Key 失败', 'Failed to get the API Key'));
    },
    hide() {
      setRevealed(false);
      setError(undefined);
    },
    copy: () =>
      withKey('copy', text('复制 API Key 失败', 'Failed to copy the API Key'), async (key) => {
        await writeClipboardText(key);
        setCopied(true);
      }),
  };
}
