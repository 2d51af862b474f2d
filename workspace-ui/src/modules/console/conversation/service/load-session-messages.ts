import { recordOrEmpty } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import { isKxClientError } from '@workspace-ui/client/kx-client-error';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { archiveName, readSessionRecord, type SendRequest } from './session-record';
import { convertStoredMessage, type StoredRecord } from './stored-messages';

const ARCHIVES_AT_ONCE = 4;

/** Reads a session's archives and its live messages, oldest first. */
export async function loadSessionMessages(send: SendRequest, id: string): Promise<HalvetBotMessage[]> {
  const { uri, archiveCount } = await readSessionRecord(send, id);
  if (!uri) throw new Error('Invalid session response');
  const live = await readRecords(send, `${uri}/messages.jsonl`).catch(emptyIfMissing);

  const archived: StoredRecord[][] = [];
  while (archived.length < archiveCount) {
    const length = Math.min(ARCHIVES_AT_ONCE, archiveCount - archived.length);
    const names = Array.from({ length }, (_, index) => archiveName(archived.length + index + 1));
    const reads = names.map((name) => readRecords(send, `${uri}/history/${name}/messages.jsonl`));
    archived.push(...(await Promise.all(reads)));
  }

  const records = new Map<string, StoredRecord>();
  for (const record of [...archived.flat(), ...live]) {
    if (!records.has(record.id)) records.set(record.id, record);
  }
  return [...records.values()].map(convertStoredMessage);
}

/** A record without an id is named after its file and line, which stay the same on the next load. */
async function readRecords(send: SendRequest, uri: string): Promise<StoredRecord[]> {
  const query = { uri, offset: 0, limit: -1, raw: true };
  const text = await send({ method: 'GET', path: ApiPaths.contentRead, query });
  if (typeof text !== 'string') throw new Error('Invalid session response');
  return text.split('\n').flatMap((line, index) => {
    if (!line.trim()) return [];
    const record = recordOrEmpty(JSON.parse(line));
    return { ...record, id: String(record.id ?? '') || `${uri}:${index + 1}` };
  });
}

function emptyIfMissing(error: unknown): StoredRecord[] {
  if (isKxClientError(error) && error.statusCode === 404) return [];
  throw error;
}
