import type { Type } from '@nestjs/common';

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
  keepAliveWhenWindowCloses: boolean;
}

/** A part of the kit with a configuration; `module` brings its services and routes. */
export interface DesktopPlugin {
  name: string;
  module:
    | Type
    | { module: Type; global?: boolean; providers?: unknown[]; exports?: unknown[]; controllers?: Type[] };
}

export interface DesktopApplication {
  config: DesktopConfig;
  module: Type;
  plugins: () => DesktopPlugin[];
  window: MainWindowOptions;
}

export const defineDesktopConfig = (config: DesktopConfig): DesktopConfig => config;
export const defineDesktopPlugins = (plugins: DesktopPlugin[]): DesktopPlugin[] => plugins;
