/** For tests: a collaborator of which only the given operations are called. */
export function fake<T>(operations: { [K in keyof T]?: T[K] }): T {
  return operations as T;
}
