import type { ImportResult } from '@shared/import-result';
import { canonicalHalvetUri, parentHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { isKxClientError } from '@workspace-ui/client/kx-client-error';
import { canonicalUri } from '@workspace-ui/server/files';
import { addResource } from '@workspace-ui/server/imports';
import { listWatches } from '@workspace-ui/server/watches';
import { UnansweredError } from '../flow/import-run';
import type { RemoteImportRequest } from './build-remote-import-request';

/**
 * Returns a function that submits remote imports. When the answer to a scheduled one is lost, the server may still
 * have added it, and sending it again would add a second. So it is looked for first, also at the next attempt.
 */
export function remoteImportSubmitter(): (
  client: KxClient,
  request: RemoteImportRequest,
) => Promise<ImportResult> {
  let unanswered: string | undefined;
  return async (client, request) => {
    const key = JSON.stringify(request);
    const earlier = unanswered === key ? await findScheduledImport(client, request) : undefined;
    if (earlier) return earlier;
    unanswered = undefined;
    try {
      return await addResource(client, request);
    } catch (error) {
      const isLost = isKxClientError(error) && error.code === 'NETWORK_ERROR';
      if (!isLost) throw error;
      if (request.watch_interval !== undefined) {
        unanswered = key;
        const added = await findScheduledImport(client, request).catch(() => undefined);
        if (added) return added;
      }
      throw new UnansweredError(error.message);
    }
  };
}

/** Finds the import of the same source to the same target at the same interval. */
async function findScheduledImport(
  client: KxClient,
  { path, to, parent, watch_interval }: RemoteImportRequest,
): Promise<ImportResult | undefined> {
  const candidates = (await listWatches(client)).filter(
    (watch) => watch.path === path && watch.watch_interval === watch_interval,
  );
  if (candidates.length === 0) return undefined;
  const target = canonicalHalvetUri(
    await canonicalUri(client, canonicalHalvetUri(String(to ?? parent ?? 'halvet://resources'))),
  );
  const found = candidates
    .map(({ to_uri }) => canonicalHalvetUri(String(to_uri)))
    .find((uri) => (to ? uri : parentHalvetUri(uri)) === target);
  return found ? { rootUri: found } : undefined;
}
