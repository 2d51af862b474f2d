import type { ReleaseDownloadsInfo } from '@shared/preferences';
import { useEffect, useRef, useState } from 'react';

type Answer = ReleaseDownloadsInfo | undefined;

/** Fetches the download links on mount. A failed request just leaves them empty. */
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: fetches once per mount
  useEffect(() => void load(), []);
  return { info, isLoading, load };
}
