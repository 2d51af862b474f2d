type Method = (...args: never[]) => unknown;

/**
 * Replaces a method and returns the function that undoes it. When someone else has wrapped the method
 * meanwhile, their wrapper stays and ours only passes calls through.
 */
export function wrapMethod<Owner, Name extends keyof Owner>(
  owner: Owner,
  name: Name,
  wrap: (original: Owner[Name]) => Owner[Name],
): () => void {
  const original = owner[name];
  let active = wrap(original);
  const wrapper = function (this: unknown, ...args: never[]) {
    return (active as Method).apply(this, args);
  } as Owner[Name];
  owner[name] = wrapper;
  return () => {
    active = original;
    if (owner[name] === wrapper) owner[name] = original;
  };
}
