import { HOLLOWMERE_DB_URI_PREFIX, type HollowmereViewMode } from '@shared/hollowmere';

/** The parts of a harness session's id. */
export interface HollowmereDbRef {
  instanceName: string;
  viewMode: HollowmereViewMode;
  target: string;
}

const PARTS = /^([^/]+)\/(chat|epoch)\/([\s\S]+)$/;

/** Returns undefined for an id that could resolve outside the harness's folders. */
export function parseHollowmereDbUri(uri: string): HollowmereDbRef | undefined {
  if (!uri.startsWith(HOLLOWMERE_DB_URI_PREFIX)) return undefined;
  const parts = PARTS.exec(uri.slice(HOLLOWMERE_DB_URI_PREFIX.length));
  if (!parts) return undefined;
  try {
    const instanceName = decodeURIComponent(parts[1]!);
    const target = decodeURIComponent(parts[3]!);
    return /[/\\]|\.\./.test(instanceName)
      ? undefined
      : { instanceName, viewMode: parts[2] as HollowmereViewMode, target };
  } catch {
    return undefined;
  }
}
