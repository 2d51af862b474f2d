import { desktopConfig, resolveMainWindowOptions } from '@config/desktop.config';
import { productSettings } from '@config/product.config';
import { DesktopFactory } from '@desktop-kit/factory';
import { preferencesFile } from './features/preferences/stored-preferences';

/** Resolves when the application is open, or to false if another instance was running. */
export const opened = DesktopFactory.run({
  config: desktopConfig,
  product: productSettings(process.env),
  module: async () => (await import('./app.module')).AppModule,
  plugins: async () => (await import('./plugins')).plugins(),
  window: resolveMainWindowOptions(),
  appearance: (userDataPath) => preferencesFile(userDataPath).read(),
}).catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
