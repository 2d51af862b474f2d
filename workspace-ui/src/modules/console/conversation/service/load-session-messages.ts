import { recordOrEmpty } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import { isMissingResourceError } from '@workspace-ui/client/kx-client-error';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { botError } from './bot-errors';
import { archiveName, readSessionRecord, type SendRequest } from './session-record';
import { convertStoredMessage, isSameMessage, type StoredRecord } from './stored-messages';

const ARCHIVES_AT_ONCE = 4;

/** Reads a session's archives and its live messages, oldest first. A notice stands in for missing archives. */
export async function loadSessionMessages(send: SendRequest, id: string): Promise<HalvetBotMessage[]> {
  const { uri, archiveCount, live } = await readLiveRecords(send, id);
  const archives: (StoredRecord[] | undefined)[] = [];
  while (archives.length < archiveCount) {
    const length = Math.min(ARCHIVES_AT_ONCE, archiveCount - archives.length);
    const reads = Array.from({ length }, (_, index) => readArchive(send, uri, archives.length + index + 1));
    archives.push(...(await Promise.all(reads)));
  }

  const messages = new Map<string, HalvetBotMessage>();
  for (const [index, records] of [...archives, live].entries()) {
    const isGapStart = !records && (index === 0 || archives[index - 1]);
    if (isGapStart) messages.set(`gap:${index}`, missingMessages(`gap:${index}`));
    for (const record of records ?? []) {
      if (!messages.has(record.id)) messages.set(record.id, convertStoredMessage(record));
    }
  }
  return [...messages.values()];
}

/** Looks for a message among those stored last: the live ones, and those of the newest archive. */
export async function isStoredLately(send: SendRequest, id: string, message: HalvetBotMessage) {
  const { uri, archiveCount, live } = await readLiveRecords(send, id);
  const archived = archiveCount > 0 ? await readArchive(send, uri, archiveCount) : [];
  return [...live, ...(archived ?? [])].some((record) =>
    isSameMessage(convertStoredMessage(record), message),
  );
}

/** A commit moves the live messages into a new archive. If one came in between, this reads again. */
async function readLiveRecords(send: SendRequest, id: string) {
  let { uri, archiveCount } = await readSessionRecord(send, id);
  for (;;) {
    if (!uri) throw new Error('Invalid session response');
    const live = await readRecords(send, `${uri}/messages.jsonl`);
    const after = await readSessionRecord(send, id);
    if (after.archiveCount === archiveCount) return { uri, archiveCount, live: live ?? [] };
    ({ uri, archiveCount } = after);
  }
}

const readArchive = (send: SendRequest, uri: string, number: number) =>
  readRecords(send, `${uri}/history/${archiveName(number)}/messages.jsonl`);

/**
 * Returns undefined if the file doesn't exist. A record without an id is named after its file and line, which
 * stay the same on the next load.
 */
async function readRecords(send: SendRequest, uri: string): Promise<StoredRecord[] | undefined> {
  const query = { uri, offset: 0, limit: -1, raw: true };
  const text = await send({ method: 'GET', path: ApiPaths.contentRead, query }).catch(undefinedIfMissing);
  if (text === undefined) return undefined;
  if (typeof text !== 'string') throw new Error('Invalid session response');
  return text.split('\n').flatMap((line, index) => {
    if (!line.trim()) return [];
    const record = recordOrEmpty(JSON.parse(line));
    return { ...record, id: String(record.id ?? '') || `${uri}:${index + 1}` };
  });
}

function undefinedIfMissing(error: unknown): undefined {
  if (!isMissingResourceError(error)) throw error;
}

const missingMessages = (id: string): HalvetBotMessage => ({
  id,
  role: 'system',
  parts: [],
  clientError: botError('BOT_MESSAGES_MISSING'),
});
