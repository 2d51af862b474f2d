/*
 * Reads a session's record and normalizes it: slashes at the end of the URI are cut, so paths can
 * be appended, and a missing count becomes 0.
 */
import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ApiPathBuilders } from '@workspace-ui/client/api-paths';
import type { ApiRequest } from '@workspace-ui/client/kx-client';

/** Sends a request with the service's options and the caller's signal. */
export type SendRequest = (request: ApiRequest) => Promise<unknown>;

export async function readSessionRecord(send: SendRequest, id: string) {
  const record = recordOrEmpty(await send({ method: 'GET', path: ApiPathBuilders.session(id) }));
  return {
    uri: textOrNothing(record.uri)?.replace(/\/+$/, ''),
    archiveCount: Number(record.commit_count) || 0,
    isEmpty: record.message_count === 0,
  };
}

/**
 * Pads to three digits: 7 gives `archive_007`, and 1000 stays as it is.
 */
export const archiveName = (number: number): string => `archive_${String(number).padStart(3, '0')}`;
