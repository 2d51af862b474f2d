import type { FetchFunction } from '@workspace-ui/client/kx-client';

let requests = 0;

/** Answers every request with a failure that has an id of its own. */
export const refusingServer: FetchFunction = async () => {
  const id = `req-7f3a-${++requests}`;
  return Response.json(
    { status: 'error', error: { code: 'INTERNAL', message: 'The index is being rebuilt' } },
    { status: 500, headers: { 'x-request-id': id, 'x-kq-logid': `log-${id}` } },
  );
};
