import type { ViewContext, ViewerAdapter, ViewModeOption } from '../viewer-adapter';

export interface ViewModes {
  available: readonly ViewModeOption[];
  current: string | undefined;
}

/** The viewer may narrow the adapter's modes to those it can show now, but not to none. */
export function resolveViewModes(
  adapter: ViewerAdapter,
  context: ViewContext,
  requested: string | undefined,
  reported: readonly string[] | undefined,
): ViewModes {
  const supported = adapter.supportedViewModes ?? [];
  const narrowed = supported.filter(({ value }) => reported?.includes(value));
  const available = narrowed.length > 0 ? narrowed : supported;
  const wanted = requested ?? adapter.getDefaultViewMode?.(context);
  const enabled = available.filter(({ disabled }) => !disabled);
  return { available, current: (enabled.find(({ value }) => value === wanted) ?? enabled[0])?.value };
}
