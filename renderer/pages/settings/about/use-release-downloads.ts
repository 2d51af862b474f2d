import type { ReleaseDownloadsInfo } from '@shared/preferences';
import { useEffect, useRef, useState } from 'react';

type Answer = ReleaseDownloadsInfo | undefined;

/** Asks as soon as the section opens. Without an answer there are no links, which is no failure. */
export function useReleaseDownloads(request: () => Promise<ReleaseDownloadsInfo>) {
  const [info, setInfo] = useState<Answer>();
  const [isLoading, setLoading] = useState(true);
  const pending = useRef<Promise<Answer>>(undefined);

  const load = (): Promise<Answer> => {
    pending.current ??= request()
      .catch(() => undefined)
      .then((answer) => {
        pending.current = undefined;
        setInfo(answer);
        setLoading(false);
        return answer;
      });
    return pending.current;
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each opening
  useEffect(() => void load(), []);
  return { info, isLoading, load };
}
