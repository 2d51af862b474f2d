import { IDENTITY_KEYS } from '@workspace-ui/client/identity';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';

const numbers = new WeakMap<object, number>();
let lastNumber = 0;

/** Returns a text that is equal for two calls exactly when they read the same tree as the same user. */
export function directoryCacheKey(client: KxClient | undefined, options: RequestOptions = {}, root?: string) {
  const identity = IDENTITY_KEYS.map((key) => {
    const value = options[key];
    if (value === undefined) return 'inherit';
    return typeof value === 'function' ? `fn#${numberOf(value)}` : `value:${value}`;
  });
  return JSON.stringify([
    client ? numberOf(client) : 0,
    root === undefined ? 'inherit-root' : `root:${root}`,
    options.baseURL === undefined ? 'inherit-base' : `base:${options.baseURL}`,
    ...identity,
  ]);
}

function numberOf(object: object): number {
  const number = numbers.get(object) ?? ++lastNumber;
  numbers.set(object, number);
  return number;
}
