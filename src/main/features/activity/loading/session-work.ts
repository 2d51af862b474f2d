import { existsSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { readRegularFileSync } from '@desktop-kit/system/regular-file';
import { entriesOfSync } from '@main/shared/folder-entries';
import { collectAntigravitySessionFiles } from '../discovery/antigravity-transcripts';
import { extractSessionIdFromPath, type IndexedSessionFile } from '../discovery/indexed-session-file';
import { readBoundedSessionFileText, unpackBoundedText } from '../discovery/local-log';
import { collectAllJsonlFiles } from '../discovery/log-walk';
import { loadHookState, readRecallScores, recallFolder, TEMPORARY_FOLDER } from '../discovery/plugin-state';
import { findUnknownDatabases } from '../discovery/unread-databases';
import { indexHollowmereDbSessions, parseHollowmereDbSession } from '../harness/database';
import { indexOpenCodeDbSessions, parseOpenCodeDbSession } from '../parsers/opencode-database';
import { OPENCODE_DB_URI_PREFIX } from '../parsers/shared/session-file-ids';
import { type ParsedLog, parsedLog, parseRawSessionContent, promptFinder, turnFinder } from './session-log';

/** Tasks that would block the main process. They run on worker threads and take plain data. */
export const SESSION_WORK = {
  collectAllJsonlFiles,
  collectAntigravitySessionFiles,
  findUnknownDatabases,
  hasTurn,
  indexHollowmereDbSessions,
  indexOpenCodeDbSessions,
  parseRawSessionContent,
  readLocalSession,
  readTitleIndex,
  unpackSessionText,
};

export type SessionWork = typeof SESSION_WORK;

const TITLE_INDEX_BYTES = 2 * 1024 * 1024;

/** Throws if the log can't be read. For `backTo` see `MachineSessions`. */
async function readLocalSession(home: string, file: IndexedSessionFile, backTo?: string): Promise<ParsedLog> {
  const { agentId, filePath } = file;
  if (agentId === 'hollowmere') return parsedLog(await parseHollowmereDbSession(filePath, home));
  const sessionId = extractSessionIdFromPath(agentId, filePath);
  const hookState = loadHookState(agentId, sessionId, (path) => readBytes(home, path).toString());
  if (filePath.startsWith(OPENCODE_DB_URI_PREFIX)) {
    return parsedLog(await parseOpenCodeDbSession(home, sessionId, hookState));
  }
  const recallScores = readRecallScores(readRecallTexts(home, recallFolder(agentId, sessionId)));
  const text = await readBoundedSessionFileText(file, promptFinder(file), isEnoughFor(file, backTo));
  return parseRawSessionContent(file, text, { hookState, recallScores });
}

/** Unpacks a log that a machine has sent as it is, in base64. */
function unpackSessionText(file: IndexedSessionFile, packed: string, backTo?: string): Promise<string> {
  return unpackBoundedText(Buffer.from(packed, 'base64'), promptFinder(file), isEnoughFor(file, backTo));
}

function hasTurn(file: IndexedSessionFile, lines: string, startedAt: string): boolean {
  return turnFinder(file, startedAt)(lines);
}

const isEnoughFor = (file: IndexedSessionFile, backTo: string | undefined) =>
  backTo === undefined ? undefined : turnFinder(file, backTo);

/** New titles are appended to the end of the file. */
function readTitleIndex(home: string, path: string): string {
  return readBytes(home, path).subarray(-TITLE_INDEX_BYTES).toString();
}

function readRecallTexts(home: string, folder: string | undefined): string[] {
  if (!folder) return [];
  return entriesOfSync(pathOf(home, folder)).map(({ name }) =>
    readBytes(home, `${folder}/${name}/recall.json`).toString(),
  );
}

/** Returns an empty buffer for a file that can't be read. */
function readBytes(home: string, path: string): Buffer {
  const place = pathOf(home, path);
  // Most sessions have none of the plug-ins' files, and a thrown error costs more than this check.
  if (!existsSync(place)) return Buffer.alloc(0);
  try {
    return readRegularFileSync(place);
  } catch {
    return Buffer.alloc(0);
  }
}

function pathOf(home: string, path: string): string {
  const [folder, ...rest] = path.split('/');
  return join(folder === TEMPORARY_FOLDER ? tmpdir() : home, ...rest);
}
