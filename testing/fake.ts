/** Creates a fake collaborator that implements only the given operations. */
export function fake<T>(operations: { [K in keyof T]?: T[K] }): T {
  return operations as T;
}
