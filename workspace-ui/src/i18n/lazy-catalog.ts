const OPERATIONS = [
  'get',
  'has',
  'ownKeys',
  'getOwnPropertyDescriptor',
  'set',
  'defineProperty',
  'deleteProperty',
  'preventExtensions',
] as const;

/** Returns an object that is filled from `build` on first use. Unlike `memoCopy`, it keeps that language. */
export function lazyCatalog<T extends object>(build: () => T): T {
  let isBuilt = false;
  const traps = OPERATIONS.map((operation) => [
    operation,
    (catalog: T, ...rest: unknown[]) => {
      if (!isBuilt) Object.assign(catalog, build());
      isBuilt = true;
      return Reflect.apply(Reflect[operation], undefined, [catalog, ...rest]);
    },
  ]);
  return new Proxy({} as T, Object.fromEntries(traps));
}
