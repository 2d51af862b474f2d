import { causeChain } from '@workspace-ui/client/scoped/failure-store';

const reported = new WeakSet<object>();

/** For errors that the host has been given outside of any request. */
export function markErrorReported(error: unknown): void {
  if (error instanceof Object) reported.add(error);
}

/** Whether the error, or a cause of it, has been marked. */
export const isErrorReported = (error: unknown): boolean =>
  causeChain(error).some((cause) => reported.has(cause));
