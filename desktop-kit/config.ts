import type { DynamicModule, Type } from '@nestjs/common';
import type { ProductSettings } from '@shared/product-settings';
import type { StartSettings } from '@shared/start-settings';

export interface RendererRecovery {
  enabled: boolean;
  /** After this long without a failure, the reload count is reset. */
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
   * Applies only where closing can hide a window. A browser window can't be hidden, and its Dock icon would
   * open an empty one, so closing quits on every platform.
   */
  keepAliveWhenWindowCloses: boolean;
}

/** A configured part of desktop-kit. `module` provides its services and routes. */
export interface DesktopPlugin {
  name: string;
  module: Type | DynamicModule;
}

export interface DesktopApplication {
  config: DesktopConfig;
  product: ProductSettings;
  /** The module and the plug-ins are loaded while the browser starts. */
  module: () => Promise<Type>;
  plugins: () => Promise<DesktopPlugin[]>;
  window: MainWindowOptions;
  /** Returns the preferences needed for the first paint. Called on every page load. */
  appearance: (userDataPath: string) => Promise<Pick<StartSettings, 'language' | 'theme'>>;
}

export const defineDesktopConfig = (config: DesktopConfig): DesktopConfig => config;
export const defineDesktopPlugins = (plugins: DesktopPlugin[]): DesktopPlugin[] => plugins;
