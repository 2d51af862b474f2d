import type { MarkdownPlugin, PluginChoice } from './plugin-types';

/** Merges the caller's plug-ins with the defaults, and drops those that need the tail repair while it is off. */
export function choosePlugins<Plugin extends { config?: { fixEndingOnly?: boolean } }>(
  defaults: Plugin[],
  choice: PluginChoice<Plugin> | undefined,
  fixEnding: boolean,
): Plugin[] {
  const merged = typeof choice === 'function' ? choice(defaults) : [...defaults, ...(choice ?? [])];
  return merged.filter(({ config }) => fixEnding || !config?.fixEndingOnly);
}

export function runPlugins<Value, Modifier>(
  plugins: readonly MarkdownPlugin<Value, Modifier>[],
  input: Value,
  apply: (modifier: Modifier, value: Value) => Value,
): Value {
  let value = input;
  for (const plugin of plugins) {
    plugin.before?.(value);
    for (const modifier of [plugin.modifier].flat() as Modifier[]) {
      plugin.beforeEach?.(value);
      value = apply(modifier, value);
      plugin.afterEach?.(value);
    }
    plugin.after?.(value);
  }
  return value;
}
