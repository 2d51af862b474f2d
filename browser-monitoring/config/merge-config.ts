/*
 * Combines two configuration layers into new objects and leaves both inputs unchanged. A top-level
 * field that is present but undefined still replaces the base, while inside `plugins` null and
 * undefined are skipped.
 */
import { type Fields, isRecord } from '../core/events';
import type { BrowserConfig, ConfigLayer, SampleConfig } from './browser-config';

/** Lays `layer` over `base`. Monitor options and sampling are merged in depth, everything else is replaced. */
export function mergeConfig(base: BrowserConfig, layer: ConfigLayer): BrowserConfig {
  return {
    ...base,
    ...layer,
    plugins: mergeDeep(base.plugins, layer.plugins ?? {}) as BrowserConfig['plugins'],
    sample: mergeSampleConfig(base.sample, layer.sample),
  };
}

export function mergeSampleConfig(base: SampleConfig, layer: Partial<SampleConfig> = {}): SampleConfig {
  const rules = { ...base.rules };
  for (const [name, rule] of Object.entries(layer.rules ?? {})) {
    const earlier = rules[name];
    // Spreading the rules alone would keep just the later conditions. With A in the base and B in
    // the layer the result is A, B, under the layer's own rate.
    const conditions = [earlier, rule].flatMap((each) => each?.conditional_sample_rules ?? []);
    rules[name] = { ...earlier, ...rule, conditional_sample_rules: conditions };
  }
  return { ...base, ...layer, include_users: [...base.include_users, ...(layer.include_users ?? [])], rules };
}

function mergeDeep(base: Fields, layer: Fields): Fields {
  const merged = { ...base };
  for (const [key, value] of Object.entries(layer)) {
    const earlier = base[key];
    // Options laid over `false` start from an empty object.
    if (isRecord(value)) merged[key] = mergeDeep(isRecord(earlier) ? earlier : {}, value);
    else if (Array.isArray(value) && Array.isArray(earlier)) merged[key] = [...earlier, ...value];
    else if (value != null) merged[key] = value;
  }
  return merged;
}
