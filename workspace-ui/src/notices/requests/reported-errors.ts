import { causeChain } from '@workspace-ui/client/scoped/failure-store';

const reported = new WeakSet<object>();

/** Marks an error that was reported to the host outside any request. */
export function markErrorReported(error: unknown): void {
  if (error instanceof Object) reported.add(error);
}

/** Whether the error, or a cause of it, has been marked. */
export const isErrorReported = (error: unknown): boolean =>
  causeChain(error).some((cause) => reported.has(cause));
