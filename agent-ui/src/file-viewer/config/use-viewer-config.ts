import { useObservable } from '@ui-base/state/use-observable';
import { ConfigProvider } from 'antd';
import { createContext, useContext, useMemo } from 'react';
import { type ResolvedTheme, resolvedTheme } from './resolved-theme';

export interface ViewerConfig {
  prefixCls: string;
  kitPrefixCls: string;
  theme: ResolvedTheme;
  resolvedTheme: ResolvedTheme;
  /** `getPrefixCls('file-viewer')` returns `drux-agentic-file-viewer`. */
  getPrefixCls(suffix: string, prefix?: string): string;
  getPopupContainer(trigger?: HTMLElement, container?: HTMLElement): HTMLElement;
}

/** Lets a host override the class prefix or the theme of the viewers below it. */
export const ViewerConfigContext = createContext<{ prefixCls?: string; theme?: ResolvedTheme }>({});

const DEFAULT_PREFIX = 'drux-agentic';

export function useViewerConfig(): ViewerConfig {
  const { prefixCls = DEFAULT_PREFIX, theme } = useContext(ViewerConfigContext);
  const { getPrefixCls: getKitPrefix, getPopupContainer } = useContext(ConfigProvider.ConfigContext);
  const kitPrefixCls = getKitPrefix();
  const observed = useObservable(resolvedTheme);
  return useMemo(
    () => ({
      prefixCls,
      kitPrefixCls,
      theme: theme ?? observed,
      resolvedTheme: observed,
      getPrefixCls: (suffix, prefix = prefixCls) => `${prefix}-${suffix}`,
      getPopupContainer: (trigger = document.body, container) =>
        container ?? requireElement(getPopupContainer?.(trigger) || document.body),
    }),
    [prefixCls, kitPrefixCls, theme, observed, getPopupContainer],
  );
}

/** Returns the block name that the viewers' class names start with, `drux-agentic-file-viewer` by default. */
export function useViewerPrefix(): string {
  const { prefixCls = DEFAULT_PREFIX } = useContext(ViewerConfigContext);
  return `${prefixCls}-file-viewer`;
}

function requireElement(container: Node): HTMLElement {
  const view = container.ownerDocument?.defaultView;
  if (view && container instanceof view.HTMLElement) return container;
  throw new TypeError('getPopupContainer must return an HTML element.');
}
