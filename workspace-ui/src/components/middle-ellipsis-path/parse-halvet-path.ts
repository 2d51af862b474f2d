import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';

export interface ParsedHalvetPath {
  /** The trimmed input. */
  text: string;
  protocol: string;
  segments: string[];
  hasTrailingSlash: boolean;
}

/** Splits a path or URI into the parts needed to display it. */
export function parseHalvetPath(value: string): ParsedHalvetPath {
  const text = value.trim();
  const protocol = text.startsWith(ROOT_URI) ? ROOT_URI : '';
  const path = text.slice(protocol.length);
  return {
    text,
    protocol,
    segments: path.split('/').filter(Boolean),
    hasTrailingSlash: path.length > 1 && path.endsWith('/'),
  };
}
