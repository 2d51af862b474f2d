import { useDraftStore } from '@workspace-ui/context/draft-store';
import { useEffect, useEffectEvent, useRef } from 'react';

/** Keeps an input's text in the draft store. After a reload or crash it goes back into the empty input. */
export function useKeptText(address: string, text: string, setText: (text: string) => void): void {
  const drafts = useDraftStore();

  const restore = useEffectEvent((kept: unknown) => {
    if (!text && typeof kept === 'string') setText(kept);
  });
  useEffect(() => {
    let isCurrent = true;
    void drafts?.read(address).then((kept) => isCurrent && restore(kept?.value));
    return () => {
      isCurrent = false;
    };
  }, [drafts, address]);

  // The first, empty text is no deletion.
  const stored = useRef('');
  useEffect(() => {
    if (text === stored.current) return;
    stored.current = text;
    if (text) drafts?.write(address, text);
    else drafts?.remove(address);
  }, [drafts, address, text]);
}
