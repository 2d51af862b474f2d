import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import {
  archiveName,
  readSession,
  readSessionMessages,
  type StoredMessage,
} from '@workspace-ui/server/sessions';
import { botError } from './bot-errors';
import type { SendRequest } from './send-request';
import { convertStoredMessage, isSameMessage } from './stored-messages';

const ARCHIVES_AT_ONCE = 4;

/** Absent for a lost archive or a damaged line. */
type StoredRecord = StoredMessage | undefined;

/** Reads a session's archives and its live messages, oldest first. A notice stands in for what is missing. */
export async function loadSessionMessages(send: SendRequest, id: string): Promise<HalvetBotMessage[]> {
  const { uri, archiveCount, live } = await readLiveRecords(send, id);
  const archives: StoredRecord[][] = [];
  while (archives.length < archiveCount) {
    const length = Math.min(ARCHIVES_AT_ONCE, archiveCount - archives.length);
    const reads = Array.from({ length }, (_, index) => readArchive(send, uri, archives.length + index + 1));
    archives.push(...(await Promise.all(reads)));
  }

  const messages = new Map<string, HalvetBotMessage>();
  const records = [...archives.flat(), ...live];
  for (const [index, record] of records.entries()) {
    const isGapStart = !record && (index === 0 || records[index - 1]);
    if (isGapStart) messages.set(`gap:${index}`, missingMessages(`gap:${index}`));
    if (record && !messages.has(record.id)) messages.set(record.id, convertStoredMessage(record));
  }
  return [...messages.values()];
}

/** Looks for a message among those stored last: the live ones, and those of the newest archive. */
export async function isStoredLately(send: SendRequest, id: string, message: HalvetBotMessage) {
  const { uri, archiveCount, live } = await readLiveRecords(send, id);
  const archived = archiveCount > 0 ? await readArchive(send, uri, archiveCount) : [];
  return [...live, ...archived].some(
    (record) => record !== undefined && isSameMessage(convertStoredMessage(record), message),
  );
}

/** A commit moves the live messages into a new archive. If one came in between, this reads again. */
async function readLiveRecords(send: SendRequest, id: string) {
  const readRecord = () => send((client, options) => readSession(client, id, options));
  let { uri, archiveCount } = await readRecord();
  for (;;) {
    if (!uri) throw new Error('Invalid session response');
    const live = await readMessages(send, uri);
    const after = await readRecord();
    if (after.archiveCount === archiveCount) return { uri, archiveCount, live: live ?? [] };
    ({ uri, archiveCount } = after);
  }
}

const readMessages = (send: SendRequest, directoryUri: string) =>
  send((client, options) => readSessionMessages(client, directoryUri, options));

const readArchive = async (send: SendRequest, uri: string, number: number): Promise<StoredRecord[]> =>
  (await readMessages(send, `${uri}/history/${archiveName(number)}`)) ?? [undefined];

const missingMessages = (id: string): HalvetBotMessage => ({
  id,
  role: 'system',
  parts: [],
  clientError: botError('BOT_MESSAGES_MISSING'),
});
