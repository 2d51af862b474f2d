import { setImmediate as nextTurn } from 'node:timers/promises';
import type { RemoteMachineService } from '@main/features/remote-machine/remote-machine.service';
import { ExpiringCache } from '@main/shared/expiring-cache';
import { HOLLOWMERE_DB_URI_PREFIX } from '@shared/hollowmere';
import { machineIdOf, type RemoteMachine } from '@shared/machines';
import type { SessionDetail, SessionSummary } from '@shared/sessions';
import { type IndexedSessionFile, indexedSessionFile } from '../discovery/indexed-session-file';
import { parseSessionIndexTitles, type SessionTitles } from '../discovery/title-index';
import { sessionFailures, withCachedSessions } from '../discovery/unread-databases';
import { LocalSessions } from './local-sessions';
import type { MachineSessions, ReadLogs } from './machine-sessions';
import { ParsedSessions } from './parsed-sessions';
import { RemoteSessions } from './remote-sessions';
import { detailOf, type ParsedLog } from './session-log';
import { type RunSessionWork, SessionThreads } from './session-threads';

/** Null means the local machine. */
type Machine = RemoteMachine | null;

/** The number of logs read at a time. */
const BATCH_SIZE = 16;
const INDEX_CACHE_TTL_MS = 15_000;
/** How long to skip a machine that stopped responding, to avoid a timeout for each of thousands of logs. */
const SILENCE_MS = 15_000;
/** How many of the newest logs are searched when a session can't be located otherwise. */
const MAX_SEARCHED_FILES = 208;

export interface SessionIndex {
  /** Newest first. */
  files: IndexedSessionFile[];
  /** How far the machine's clock is behind ours, in milliseconds. */
  clockLag?: number;
  /** Why the machine can't be read now, at least in part. */
  failure?: string;
  /** Why sessions of some agents are missing. */
  failuresByAgent: Record<string, string>;
}

/** Finds and reads the sessions of every machine. A log is read again when its time or size has changed. */
export class SessionLoader {
  readonly #parsed = new ParsedSessions();
  /** By machine and agent. */
  readonly #titles = new Map<string, SessionTitles>();
  /** By machine. */
  readonly #indexes = new ExpiringCache<SessionIndex>();
  /** The result of the last successful scan, by machine. */
  readonly #lastIndexes = new Map<string, SessionIndex>();
  readonly #silentMachines = new ExpiringCache<true>();
  /** Why the last incomplete read of a machine failed. */
  readonly #readFailures = new Map<string, string>();

  constructor(
    private readonly machines: Pick<RemoteMachineService, 'execPythonJson'> | undefined,
    private readonly warn: (message: string) => void,
    private readonly run: RunSessionWork = new SessionThreads().run,
  ) {}

  /** Lists all session files. `force` also asks a machine again that didn't respond a moment ago. */
  scanAllIndexedFiles(force: boolean, machine: Machine): Promise<SessionIndex> {
    const machineId = machineIdOf(machine);
    if (force) {
      this.#indexes.delete(machineId);
      this.#silentMachines.delete(machineId);
    }
    return this.#indexes.find(machineId, async () => ({
      value: await this.#scan(machine),
      lifetimeMs: INDEX_CACHE_TTL_MS,
    }));
  }

  /** Returns why logs of a machine were missing from the last incomplete read. */
  getReadFailure(machine: Machine): string | undefined {
    return this.#readFailures.get(machineIdOf(machine));
  }

  /**
   * Returns the sessions in file order: null for a log that has no session or can't be parsed, and undefined for
   * one that the machine didn't return.
   */
  async parseBatch(
    machine: Machine,
    files: readonly IndexedSessionFile[],
  ): Promise<(SessionDetail | null | undefined)[]> {
    const machineId = machineIdOf(machine);
    const logs: ReadLogs['logs'] = new Map();
    for (const file of files) {
      const log = this.#parsed.getLog(machineId, file);
      if (log) logs.set(file, log);
    }
    const unread = files.filter((file) => !logs.has(file));
    if (unread.length > 0 && !this.#silentMachines.get(machineId)) {
      const read = await this.#sessionsOf(machine).read(unread);
      for (const [file, log] of read.logs) {
        if (log) this.#parsed.set(machineId, file, log);
        logs.set(file, log);
      }
      if (read.failure) this.#readFailures.set(machineId, read.failure);
      if (machine && read.logs.size === 0) {
        this.#silentMachines.set(machineId, { value: true, lifetimeMs: SILENCE_MS });
      }
    }
    const details: (SessionDetail | null | undefined)[] = [];
    for (const file of files) {
      details.push(logs.has(file) ? this.#detailOf(machineId, logs.get(file)) : undefined);
      // Long sessions take milliseconds each, so yield to the event loop.
      await nextTurn();
    }
    return details;
  }

  /** Parses any number of logs, yielding a batch at a time. */
  async *parseAll(machine: Machine, files: readonly IndexedSessionFile[]): AsyncGenerator<SessionDetail[]> {
    for (let start = 0; start < files.length; start += BATCH_SIZE) {
      const details = await this.parseBatch(machine, files.slice(start, start + BATCH_SIZE));
      yield details.filter((detail) => !!detail);
    }
  }

  /** Returns undefined if the log changed since it was parsed, and null for a log without a session. */
  getCachedSummary(machine: Machine, file: IndexedSessionFile): SessionSummary | null | undefined {
    return this.#parsed.getSummary(machineIdOf(machine), file);
  }

  /** Returns the title of a session that was read before. */
  findCachedTitle(machine: Machine, sessionId: string): string | undefined {
    const machineId = machineIdOf(machine);
    const summary = this.#parsed.findSummary(machineId, sessionId);
    return summary && this.#titleOf(machineId, summary);
  }

  /** Loads a session from the newest log that has it. Harness views needn't be in the index. */
  async findSession(machine: Machine, sessionId: string): Promise<SessionDetail | null> {
    if (sessionId.startsWith(HOLLOWMERE_DB_URI_PREFIX))
      return this.parseHollowmereOnDemand(machine, sessionId);
    const machineId = machineIdOf(machine);
    const { files } = await this.scanAllIndexedFiles(false, machine);
    const known = this.#parsed.pathsOf(machineId, sessionId);
    const likely = files.filter(({ filePath }) => known.has(filePath) || filePath.includes(sessionId));
    return (
      (await this.#findIn(machine, likely, sessionId)) ??
      // Fall back to the cache: the log may be gone, or its machine unreachable.
      this.#detailOf(machineId, this.#parsed.findLog(machineId, sessionId)) ??
      (await this.#findIn(machine, files.slice(0, MAX_SEARCHED_FILES), sessionId))
    );
  }

  /**
   * Reads more of a long log than is shown, and keeps none of it: all back to the turn that began at this time, or
   * to the start if there is none. Returns null if it can't be read now.
   */
  async readFurther(machine: Machine, sessionId: string, backTo: string): Promise<SessionDetail | null> {
    const machineId = machineIdOf(machine);
    const { files } = await this.scanAllIndexedFiles(false, machine);
    const known = this.#parsed.pathsOf(machineId, sessionId);
    const file = files.find(({ filePath }) => known.has(filePath));
    if (!file) return null;
    const { logs } = await this.#sessionsOf(machine).read([file], backTo);
    return this.#detailOf(machineId, logs.get(file));
  }

  /** Reads a harness view, bypassing the cache. */
  async parseHollowmereOnDemand(machine: Machine, viewId: string): Promise<SessionDetail | null> {
    const file = indexedSessionFile('hollowmere', viewId, Date.now());
    const { logs } = await this.#sessionsOf(machine).read([file]);
    return this.#detailOf(machineIdOf(machine), logs.get(file));
  }

  async #findIn(
    machine: Machine,
    files: readonly IndexedSessionFile[],
    sessionId: string,
  ): Promise<SessionDetail | null> {
    for await (const details of this.parseAll(machine, files)) {
      const found = details.find(({ summary }) => summary.id === sessionId);
      if (found) return found;
    }
    return null;
  }

  async #scan(machine: Machine): Promise<SessionIndex> {
    const scan = await this.#sessionsOf(machine).scan();
    const machineId = machineIdOf(machine);
    const last = this.#lastIndexes.get(machineId);
    if (!scan.ok) return { files: [], failuresByAgent: {}, ...last, failure: scan.error };
    const { codexIndexText, moskIndexText, clockLag, failure, unreadDatabases } = scan;
    const isCached = (file: IndexedSessionFile) => this.#parsed.getLog(machineId, file) !== undefined;
    const files = withCachedSessions(scan.files, unreadDatabases, last?.files ?? [], isCached);
    const index = { files, clockLag, failure, failuresByAgent: sessionFailures(unreadDatabases, files) };
    this.#lastIndexes.set(machineId, index);
    this.#titles.set(`${machineId}:codex`, parseSessionIndexTitles(codexIndexText));
    this.#titles.set(`${machineId}:mosk-cli`, parseSessionIndexTitles(moskIndexText));
    return index;
  }

  #detailOf(machineId: string, log: ParsedLog | undefined): SessionDetail | null {
    const detail = log ? detailOf(log) : null;
    if (detail) detail.summary.title = this.#titleOf(machineId, detail.summary);
    return detail;
  }

  /** Prefers the agent's session index, where a title can change without the log changing. */
  #titleOf(machineId: string, { agentId, id, title }: SessionSummary): string {
    return this.#titles.get(`${machineId}:${agentId}`)?.get(id) ?? title;
  }

  #sessionsOf(machine: Machine): MachineSessions {
    return machine && this.machines
      ? new RemoteSessions(this.machines, machine, this.run, this.warn)
      : new LocalSessions(this.run, this.warn);
  }
}
