/*
 * Turns the configured adapter factories into one registry for a React component, handing every
 * factory the same host context plus a console logger.
 */
import { useMemo } from 'react';
import type { AdapterContext, AdapterFactory, ViewerLogger } from '../viewer-adapter';
import { type AdapterRegistry, createAdapterRegistry } from './adapter-registry';

const logger: ViewerLogger = {
  debug: () => {},
  warn: (...details) => console.warn('[FileViewer]', ...details),
  error: (...details) => console.error('[FileViewer]', ...details),
};

/** Memoised, because a new registry restarts the preview. */
export function useAdapterRegistry(
  factories: readonly AdapterFactory[],
  { emitSelection, env, locale }: Omit<AdapterContext, 'logger'>,
): AdapterRegistry {
  // The dependencies are compared by identity, so an array literal passed as `factories` would
  // build a new registry on each render.
  return useMemo(
    () => createAdapterRegistry(factories.map((factory) => factory({ emitSelection, env, locale, logger }))),
    [factories, emitSelection, env, locale],
  );
}
