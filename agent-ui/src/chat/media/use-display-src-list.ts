/*
 * Converts sources in an effect, keeps the results by source, and releases them when the set of
 * pending sources changes or the component goes.
 */
import { useEffect, useState } from 'react';
import { needsImageConversion, revokeBlobUrl, toDisplaySrc } from './conversion/displayable-image';

/** Returns the URLs to show for `sources`. A source stays as it is until its conversion has finished. */
export function useDisplaySrcList(sources: string[], autoConvert: boolean): string[] {
  const [converted, setConverted] = useState<Record<string, string>>({});
  // A joined string compares by value, so a caller that builds a new array on each render doesn't
  // restart the conversions. Duplicates are converted once.
  const pending = autoConvert ? [...new Set(sources.filter(needsImageConversion))].join('\n') : '';

  useEffect(() => {
    if (!pending) return;
    let isStale = false;
    const conversions = pending.split('\n').map(async (source) => {
      const url = await toDisplaySrc(source);
      if (!isStale) setConverted((known) => ({ ...known, [source]: url }));
      return url;
    });
    // Conversions still running are released when they finish. `revokeBlobUrl` ignores an address
    // that came back unconverted.
    return () => {
      isStale = true;
      setConverted({});
      for (const conversion of conversions) void conversion.then(revokeBlobUrl);
    };
  }, [pending]);

  return sources.map((source) => converted[source] ?? source);
}
