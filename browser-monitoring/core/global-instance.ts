import type { Client } from './client-types';

// `currentScript` is only set while the script first runs.
const scriptAddress = globalThis.document?.currentScript?.getAttribute('src') ?? '';

/** Returns the window property under which a page that loads the library with a script tag keeps its client. */
export const getGlobalName = (): string => /globalName=(.+)$/.exec(scriptAddress)?.[1] ?? 'Gantrel';

export const getGlobalInstance = (): Client | undefined => Reflect.get(globalThis, getGlobalName());
