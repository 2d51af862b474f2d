import type { FetchFunction } from '@workspace-ui/client/kx-client';

let requests = 0;

/** Fails every request, each time with a new request id. */
export const refusingServer: FetchFunction = async () => {
  const id = `req-7f3a-${++requests}`;
  return Response.json(
    { status: 'error', error: { code: 'INTERNAL', message: 'The index is being rebuilt' } },
    { status: 500, headers: { 'x-request-id': id, 'x-kq-logid': `log-${id}` } },
  );
};
