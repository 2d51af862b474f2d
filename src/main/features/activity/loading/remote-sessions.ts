import { textFor } from '@desktop-kit/services/interface-language';
import { runSerially } from '@desktop-kit/system/run-serially';
import type {
  RemoteJsonResult,
  RemoteMachineService,
} from '@main/features/remote-machine/remote-machine.service';
import type { RemoteMachine } from '@shared/machines';
import {
  type Fields,
  fieldsOf,
  isRecord,
  numberField,
  recordsIn,
  textField,
  textListField,
} from '@shared/untyped-input';
import {
  ANTIGRAVITY_BRAIN_ROOTS,
  ANTIGRAVITY_HEAD_PEEK_BYTES,
  ANTIGRAVITY_TRANSCRIPTS,
} from '../discovery/antigravity-transcripts';
import { cutLongLog, type LogLines } from '../discovery/bounded-log';
import { withoutEarlierCodexLogs } from '../discovery/codex-logs';
import type { UnreadDatabase } from '../discovery/database-sessions';
import {
  extractSessionIdFromPath,
  type IndexedSessionFile,
  indexedSessionFile,
} from '../discovery/indexed-session-file';
import { hookStatePaths, loadHookState, readRecallScores, recallFolder } from '../discovery/plugin-state';
import { MAX_INDEXED_FILES_PER_AGENT, MIN_SESSION_BYTES, SESSION_ROOTS } from '../discovery/session-roots';
import { UNKNOWN_DATABASES } from '../discovery/unread-databases';
import { isoFromMs } from '../parsers/shared/log-times';
import { HOLLOWMERE_RULE_OR_PATH_PATTERNS } from '../parsers/shared/spawned-runs';
import { REMOTE_SESSIONS_BATCH_READ_PY, REMOTE_SESSIONS_INDEX_PY } from '../remote-scripts/remote-scripts';
import type { MachineSessions, ReadLogs, SessionScan } from './machine-sessions';
import { type ParsedLog, promptFinder } from './session-log';
import type { RunSessionWork } from './session-threads';

const TIMEOUT_MS = 25_000;
/** The limit per log in one response. */
const MAX_BYTES = 2_000_000;
// A slow connection may still deliver one log at a time, but a dead one shouldn't be retried for minutes.
const MAX_TIMEOUTS = 3;
const MAX_STEPS_BACK = 10;

/** The search rules of the local scan, in a form that the remote script can use. */
const SEARCH = {
  roots: SESSION_ROOTS.map((root) => ({ ...root, logs: root.logs.source })),
  minBytes: MIN_SESSION_BYTES,
  maxFiles: MAX_INDEXED_FILES_PER_AGENT,
  transcriptRoots: ANTIGRAVITY_BRAIN_ROOTS,
  transcripts: ANTIGRAVITY_TRANSCRIPTS,
  transcriptHeadBytes: ANTIGRAVITY_HEAD_PEEK_BYTES,
  unknownDatabases: UNKNOWN_DATABASES,
  harnessPatterns: HOLLOWMERE_RULE_OR_PATH_PATTERNS.map(({ source }) => source),
};

/** Runs two scripts over SSH, one for the index and one for the sessions themselves. */
export class RemoteSessions implements MachineSessions {
  constructor(
    private readonly machines: Pick<RemoteMachineService, 'execPythonJson'>,
    private readonly machine: RemoteMachine,
    private readonly run: RunSessionWork,
    private readonly warn: (message: string) => void,
  ) {}

  async scan(): Promise<SessionScan> {
    const run = await this.#execute(REMOTE_SESSIONS_INDEX_PY, SEARCH);
    if (!run.ok) return run;
    const response = fieldsOf(run.data);
    const { files } = response;
    if (!Array.isArray(files)) return { ok: false, error: '远端返回格式无效' };
    const now = numberField(response, 'now');
    return {
      ok: true,
      clockLag: now && Date.now() - now,
      files: withoutEarlierCodexLogs(recordsIn(files).flatMap(readIndexEntry)),
      codexIndexText: textField(response, 'codexIndexText') ?? '',
      moskIndexText: textField(response, 'moskIndexText') ?? '',
      failure: textField(response, 'failure'),
      unreadDatabases: recordsIn(response.unreadDatabases).flatMap(readUnreadDatabase),
    };
  }

  async read(files: readonly IndexedSessionFile[], backTo?: string): Promise<ReadLogs> {
    const logs: ReadLogs['logs'] = new Map();
    let failure: string | undefined;
    const onFailure = (error: string) => {
      failure = error;
    };
    const parse = async (file: IndexedSessionFile, response: Fields) => {
      try {
        logs.set(file, await this.#parse(file, response, backTo));
      } catch (error) {
        this.warn(`Failed to parse session ${file.filePath}: ${error}`);
        logs.set(file, undefined);
      }
    };
    const parsing: Promise<void>[] = [];
    for await (const [file, response] of this.#responsesFor(files, onFailure)) {
      parsing.push(parse(file, response));
    }
    await Promise.all(parsing);
    return { logs, failure };
  }

  /** Logs that don't fit in one response are requested again in the next. */
  async *#responsesFor(
    files: readonly IndexedSessionFile[],
    onFailure: (error: string) => void,
  ): AsyncGenerator<[IndexedSessionFile, Fields]> {
    let waiting = files;
    let atOnce = files.length;
    let timeouts = 0;
    while (waiting.length > 0 && timeouts < MAX_TIMEOUTS) {
      const started = Date.now();
      const asked = waiting.slice(0, atOnce);
      const run = await this.#readItems(asked.map(itemOf));
      const responses = itemsIn(run);
      const returned = asked.filter(({ filePath }) => isRecord(responses[filePath]));
      for (const file of returned) yield [file, fieldsOf(responses[file.filePath])];
      if (returned.length > 0) {
        waiting = waiting.filter((file) => !returned.includes(file));
        continue;
      }
      onFailure(
        run.ok ? textFor('远端未返回会话内容', 'The remote machine sent no session content') : run.error,
      );
      if (Date.now() - started >= TIMEOUT_MS) {
        timeouts++;
        if (atOnce === 1) waiting = waiting.slice(1);
        atOnce = 1;
      } else {
        return;
      }
    }
  }

  async #parse(file: IndexedSessionFile, response: Fields, backTo?: string): Promise<ParsedLog> {
    const sessionId = extractSessionIdFromPath(file.agentId, file.filePath);
    const stateTexts = fieldsOf(response.stateTexts);
    return this.run('parseRawSessionContent', file, await this.#textOf(file, response, backTo), {
      hookState: loadHookState(file.agentId, sessionId, (path) => textField(stateTexts, path) ?? ''),
      recallScores: readRecallScores(textListField(response, 'recallTexts')),
    });
  }

  async #textOf(file: IndexedSessionFile, response: Fields, backTo?: string): Promise<string> {
    const packed = textField(response, 'packed');
    if (packed) return this.run('unpackSessionText', file, packed, backTo);
    const head = textField(response, 'content') ?? '';
    if (!isRecord(response.tail)) return head;
    const headEnd = numberField(response, 'headEnd') ?? 0;
    let steps = 0;
    const readBefore = async (before: number) => {
      if (++steps > MAX_STEPS_BACK) return undefined;
      const { filePath, earlierLogs } = file;
      // One after the other: each has the time limit to itself, also on a slow connection.
      const run = await runSerially(`earlier lines on ${this.machine.id}`, () =>
        this.#readItems([{ filePath, earlierLogs, before, headEnd }]),
      );
      return readLines(fieldsOf(itemsIn(run)[filePath]));
    };
    const tail = readLines(response.tail);
    const titleRow = textField(response, 'titleRow') ?? '';
    const log = { head: Buffer.from(head), headEnd, tail, readBefore, titleRow };
    const isEnough = (lines: string) => backTo !== '' && this.run('hasTurn', file, lines, backTo!);
    return cutLongLog(log, promptFinder(file), backTo === undefined ? undefined : isEnough);
  }

  #readItems(items: readonly Fields[]): Promise<RemoteJsonResult> {
    return this.#execute(REMOTE_SESSIONS_BATCH_READ_PY, { items, maxBytes: MAX_BYTES });
  }

  #execute(script: string, payload: Record<string, unknown>): Promise<RemoteJsonResult> {
    return this.machines.execPythonJson(this.machine, script, payload, TIMEOUT_MS);
  }
}

/** By file path. */
const itemsIn = (run: RemoteJsonResult): Fields => fieldsOf(fieldsOf(run.ok && run.data).items);

function itemOf({ agentId, filePath, earlierLogs }: IndexedSessionFile): Fields {
  const sessionId = extractSessionIdFromPath(agentId, filePath);
  return {
    filePath,
    earlierLogs,
    statePaths: hookStatePaths(agentId, sessionId),
    recallFolder: recallFolder(agentId, sessionId),
  };
}

function readIndexEntry(fields: Fields): IndexedSessionFile[] {
  const agentId = textField(fields, 'agentId');
  const filePath = textField(fields, 'filePath');
  const mtimeMs = numberField(fields, 'mtimeMs');
  // A time beyond what a date can hold would make the log unreadable.
  if (!agentId || !filePath || mtimeMs === undefined || !isoFromMs(mtimeMs)) return [];
  return [indexedSessionFile(agentId, filePath, mtimeMs, numberField(fields, 'size'))];
}

function readUnreadDatabase(fields: Fields): UnreadDatabase[] {
  const agentId = textField(fields, 'agentId');
  const path = textField(fields, 'path');
  if (!agentId || !path) return [];
  return [{ agentId, path, error: textField(fields, 'error'), mtimeMs: numberField(fields, 'mtimeMs') }];
}

/** Throws if the run returned nothing, so that the log is retried later. */
function readLines(fields: Fields): LogLines {
  const start = numberField(fields, 'start');
  if (start === undefined) throw new Error('no response from the machine');
  return { bytes: Buffer.from(textField(fields, 'text') ?? ''), start };
}
