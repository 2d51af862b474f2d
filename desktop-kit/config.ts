import type { DynamicModule, Type } from '@nestjs/common';
import type { ProductSettings } from '@shared/product-settings';
import type { StartSettings } from '@shared/start-settings';

export interface RendererRecovery {
  enabled: boolean;
  /** A page that has lived this long is healthy: its reloads no longer count. */
  healthyAfterMs: number;
  maxReloads: number;
  reloadWindowMs: number;
  rendererReadyTimeoutMs: number;
  unresponsiveTimeoutMs: number;
}

export interface DesktopConfig {
  app: { id: string; name: string; protocol: string; icon: string };
  recovery: RendererRecovery;
  development: { recovery: Partial<RendererRecovery>; rendererUrl: string };
  security: { allowedPermissions: string[] };
  window: {
    width: number;
    height: number;
    minWidth: number;
    minHeight: number;
    autoHideMenuBar: boolean;
    titleBarStyle: 'default' | 'hiddenInset';
    trafficLightPosition?: { x: number; y: number };
  };
}

export interface MainWindowOptions {
  /**
   * Holds where closing can hide a window. A browser's can't be hidden, and its icon in the Dock opens an
   * empty one in its place, so here closing quits everywhere.
   */
  keepAliveWhenWindowCloses: boolean;
}

/** A part of the kit with a configuration; `module` brings its services and routes. */
export interface DesktopPlugin {
  name: string;
  module: Type | DynamicModule;
}

export interface DesktopApplication {
  config: DesktopConfig;
  product: ProductSettings;
  /** This and the plug-ins load while the browser starts. */
  module: () => Promise<Type>;
  plugins: () => Promise<DesktopPlugin[]>;
  window: MainWindowOptions;
  /** What the first picture needs of the user's preferences, read anew for each load of the page. */
  appearance: (userDataPath: string) => Promise<Pick<StartSettings, 'language' | 'theme'>>;
}

export const defineDesktopConfig = (config: DesktopConfig): DesktopConfig => config;
export const defineDesktopPlugins = (plugins: DesktopPlugin[]): DesktopPlugin[] => plugins;
