import type { ImportResult } from '@shared/import-result';
import type { PlainObject } from '@ui-base/records/plain-object';
import { canonicalHalvetUri, parentHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { isUnconfirmed } from '@workspace-ui/client/kx-client-error';
import { canonicalUri } from '@workspace-ui/server/files';
import { addResource } from '@workspace-ui/server/imports';
import { listWatches } from '@workspace-ui/server/watches';
import { UnconfirmedError } from '../flow/import-run';
import { messageOf } from '../flow/message-of';
import type { RemoteImportRequest } from './build-remote-import-request';

type SubmitImport = (client: KxClient, request: RemoteImportRequest) => Promise<ImportResult>;

interface ScheduleActions {
  switchOff(client: KxClient, scheduleId: string): Promise<void>;
  /** Called when an earlier schedule may still be on. */
  onLeftOn(): void;
}

/**
 * Returns a function that submits the remote imports of one form. The server keeps the schedule of an import that
 * failed, so an accepted repetition switches off those that earlier attempts have added. When the end of a scheduled
 * import is unknown, its schedule is looked for, also before it is sent again.
 */
export function remoteImportSubmitter({ switchOff, onLeftOn }: ScheduleActions): SubmitImport {
  /** From the first scheduled one on. */
  const attempts: RemoteImportRequest[] = [];
  /** The schedules before the first attempt, and before the latest one. Absent if the list couldn't be read. */
  let oldest: readonly PlainObject[] | undefined;
  let latest: readonly PlainObject[] | undefined;
  /** The latest attempt, if its end is unknown. */
  let unconfirmed: string | undefined;

  /** Returns the schedule that the latest attempt has added, if it is there. */
  async function findAdded(
    client: KxClient,
    request: RemoteImportRequest,
  ): Promise<ImportResult | undefined> {
    const listed = await schedulesOf(client, request, await listWatches(client));
    if (!latest && listed.length > 0) throw new UnconfirmedError();
    const added = listed.find((schedule) => !isIn(latest, schedule));
    return added && { rootUri: String(added.to_uri) };
  }

  async function send(client: KxClient, request: RemoteImportRequest): Promise<ImportResult> {
    latest = await listWatches(client).catch(() => undefined);
    if (attempts.length === 0) oldest = latest;
    attempts.push(request);
    unconfirmed = undefined;
    try {
      return await addResource(client, request);
    } catch (error) {
      if (!isUnconfirmed(error)) throw error;
      unconfirmed = JSON.stringify(request);
      const added = await findAdded(client, request).catch(() => undefined);
      if (added) return added;
      throw error;
    }
  }

  async function switchOffEarlier(client: KxClient): Promise<void> {
    const added = oldest ? (latest ?? []).filter((schedule) => !isIn(oldest, schedule)) : [];
    const own = await Promise.all(attempts.map((attempt) => schedulesOf(client, attempt, added)));
    const ids = new Set(own.flat().map(({ task_id }) => String(task_id)));
    await Promise.all([...ids].map((id) => switchOff(client, id)));
  }

  async function submit(client: KxClient, request: RemoteImportRequest): Promise<ImportResult> {
    const isScheduled = request.watch_interval !== undefined;
    if (!isScheduled && attempts.length === 0) return addResource(client, request);
    const isRepeated = unconfirmed === JSON.stringify(request);
    const accepted = (isRepeated && (await findAdded(client, request))) || (await send(client, request));
    await switchOffEarlier(client).catch(onLeftOn);
    return accepted;
  }

  return (client, request) =>
    submit(client, request).catch((error) => {
      throw isUnconfirmed(error) ? new UnconfirmedError(messageOf(error)) : error;
    });
}

const isIn = (schedules: readonly PlainObject[] = [], { task_id }: PlainObject) =>
  schedules.some((known) => known.task_id === task_id);

/** Returns those that import the request's source to its target. */
async function schedulesOf(
  client: KxClient,
  { path, to, parent }: RemoteImportRequest,
  schedules: readonly PlainObject[],
): Promise<PlainObject[]> {
  const candidates = schedules.filter((schedule) => schedule.path === path);
  if (candidates.length === 0) return [];
  const target = canonicalHalvetUri(
    await canonicalUri(client, canonicalHalvetUri(String(to ?? parent ?? 'halvet://resources'))),
  );
  return candidates.filter(({ to_uri }) => {
    const uri = canonicalHalvetUri(String(to_uri));
    return (to ? uri : parentHalvetUri(uri)) === target;
  });
}
