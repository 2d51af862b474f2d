/*
 * Builds the Nest application context from desktop-kit's own module, the plugins' modules and the
 * application. The services of the kit module are global, so the other modules can inject them.
 * Once the modules are initialised, the controllers found in all of them are added to the router
 * that the caller passed in.
 */
import 'reflect-metadata';
import {
  type DynamicModule,
  type INestApplicationContext,
  Inject,
  type OnModuleInit,
  type Type,
} from '@nestjs/common';
import { DiscoveryModule, DiscoveryService, NestFactory } from '@nestjs/core';
import type { DesktopPlugin } from './config';
import type { IpcRouter } from './ipc/router';
import { SystemDialogService } from './services/dialog';
import { SystemExternalService } from './services/external';
import { SystemNotificationService } from './services/notification';
import { DesktopRuntimeEnvironment } from './services/runtime-environment';
import { SystemSessionService } from './services/session';
import { SystemWindowService } from './services/window';
import { WindowController } from './services/window.controller';

export interface ModuleTree {
  application: Type;
  plugins: DesktopPlugin[];
  environment: DesktopRuntimeEnvironment;
  windows: SystemWindowService;
  router: IpcRouter;
}

/**
 * Creates the feature modules with desktop-kit's services, registers their routes and runs their bootstrap
 * hooks.
 */
export function startModules(tree: ModuleTree): Promise<INestApplicationContext> {
  // Declared inside the function so that its hook can reach the router of this tree.
  class RootModule implements OnModuleInit {
    constructor(@Inject(DiscoveryService) private readonly discovery: DiscoveryService) {}

    /** Registers routes before the bootstrap hooks, which may be slow while the page is already calling. */
    onModuleInit(): void {
      // Covers the kit's WindowController as well as those of plugins and the application. A route
      // that is served twice throws here, and because abortOnError is off, the returned promise
      // rejects and the process isn't ended.
      for (const { instance } of this.discovery.getControllers()) tree.router.add(instance);
    }
  }
  return NestFactory.createApplicationContext(
    {
      module: RootModule,
      imports: [
        DiscoveryModule,
        kitModule(tree),
        ...tree.plugins.map((plugin) => plugin.module),
        tree.application,
      ],
    },
    { logger: ['warn', 'error', 'fatal'], abortOnError: false },
  );
}

function kitModule({ environment, windows }: ModuleTree): DynamicModule {
  class KitModule {}
  // The first two are instances that the caller already uses, so Nest must not create its own. The
  // same list is exported, so a service added here can be injected everywhere.
  const providers = [
    { provide: DesktopRuntimeEnvironment, useValue: environment },
    { provide: SystemWindowService, useValue: windows },
    SystemDialogService,
    SystemExternalService,
    SystemNotificationService,
    SystemSessionService,
  ];
  return { module: KitModule, global: true, controllers: [WindowController], providers, exports: providers };
}
