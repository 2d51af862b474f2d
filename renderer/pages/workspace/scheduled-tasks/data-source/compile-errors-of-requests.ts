import { isKxClientError } from '@workspace-ui/client/kx-client-error';
import { CompileRequestError } from '../model/compile-errors';

type Requests = Record<string, (...input: never[]) => Promise<unknown>>;

/** Makes the requests fail with `CompileRequestError`, which the views of the scheduled tasks expect. */
export function withCompileErrors<T extends Requests>(requests: T): T {
  const wrapped = Object.entries(requests).map(([name, request]) => [
    name,
    (...input: never[]) => request(...input).catch(rethrow),
  ]);
  return Object.fromEntries(wrapped);
}

/** A failure without a response stays what it is. */
function rethrow(error: unknown): never {
  if (!isKxClientError(error) || error.code === 'NETWORK_ERROR') throw error;
  const { code, message, statusCode: status, details } = error;
  throw new CompileRequestError(message, { code, status, details, cause: error });
}
