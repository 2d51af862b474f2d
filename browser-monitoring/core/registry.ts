/*
 * Keeps one page-wide object with the known plugins, the internal errors and the subjects.
 * `register` adds plugins to it, and `applyPlugin` later looks one up by name and runs it on a
 * given client, recording a failure instead of throwing it.
 */
import type { Subject } from '../subjects/subject';
import type { Client } from './client-types';
import { type Fields, SDK_VERSION } from './events';
import { warn } from './failures';

export interface RegisteredPlugin {
  name: string;
  version: string;
  apply(client: Client): void;
}

export type InternalError = [error: unknown, extra?: Fields];

/** Shared by every client of the page. */
export interface Registry {
  plugins: RegisteredPlugin[];
  errors: InternalError[];
  subject: Record<string, Subject<unknown>>;
}

export function globalRegistry(): Registry {
  const page = globalThis as { __GANTREL_REGISTRY__?: { Gantrel: Registry } };
  // The first caller creates the object and later callers get the same one, so its arrays must be
  // changed in place, not replaced.
  page.__GANTREL_REGISTRY__ ??= { Gantrel: { plugins: [], errors: [], subject: {} } };
  return page.__GANTREL_REGISTRY__.Gantrel;
}

/**
 * The version must match too, so an entry that another version of the library registered is not
 * found.
 */
export const getPluginFromRegistry = ({ plugins }: Registry, name: string): RegisteredPlugin | undefined =>
  plugins.find((plugin) => plugin.name === name && plugin.version === SDK_VERSION);

export const doesPluginExistInRegistry = (name: string): boolean =>
  !!getPluginFromRegistry(globalRegistry(), name);

/**
 * The first registration of a name and version stays, and later ones are ignored.
 */
export function register(name: string, apply: RegisteredPlugin['apply']): void {
  if (!doesPluginExistInRegistry(name)) globalRegistry().plugins.push({ name, version: SDK_VERSION, apply });
}

/** Installs a registered monitor, unless it is active already. */
export function applyPlugin(client: Client, name: string): void {
  const plugin = getPluginFromRegistry(globalRegistry(), name);
  if (!plugin) {
    warn('[loader].applyPlugin not found', name);
    return;
  }
  try {
    if (!client.destroyAgent.has(name)) plugin.apply(client);
  } catch (error) {
    // After `ObserveErrorPlugin` has replaced `push` on this array, this call also hands the
    // failure to its observer.
    globalRegistry().errors.push([error]);
    warn('[loader].applyPlugin failed', name, error);
  }
}
