import { isRecord } from '../core/events';
import type { ConfigLayer } from './browser-config';

const STRICT_FIELDS = ['userId', 'deviceId', 'sessionId', 'env'] as const;

export const validateInitConfig = (value: unknown): boolean => isRecord(value) && 'bid' in value;

/** Returns a copy without the empty ids, which would hide their defaults. */
export function normalizeStrictFields(config: ConfigLayer): ConfigLayer {
  const copy = { ...config };
  for (const field of STRICT_FIELDS) if (!copy[field]) delete copy[field];
  return copy;
}

/** A monitor that is merely switched on gets empty options, so that its defaults survive the merge. */
export function normalizeInitConfig(config: ConfigLayer): ConfigLayer {
  const plugins = Object.entries(config.plugins ?? {}).map(([name, options]) => [
    name,
    options && typeof options !== 'object' ? {} : options,
  ]);
  return normalizeStrictFields({ ...config, plugins: Object.fromEntries(plugins) });
}
