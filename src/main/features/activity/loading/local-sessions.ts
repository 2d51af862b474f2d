import { homedir } from 'node:os';
import { withoutEarlierCodexLogs } from '../discovery/codex-logs';
import { type IndexedSessionFile, newestFirst } from '../discovery/indexed-session-file';
import { SESSION_ROOTS } from '../discovery/session-roots';
import type { MachineSessions, ReadLogs, SessionScan } from './machine-sessions';
import type { RunSessionWork } from './session-threads';

export class LocalSessions implements MachineSessions {
  constructor(
    private readonly run: RunSessionWork,
    private readonly warn: (message: string) => void,
  ) {}

  async scan(): Promise<SessionScan> {
    const home = homedir();
    const [codexIndexText, moskIndexText, openCode, hollowmere, unknownForms, ...found] = await Promise.all([
      this.run('readTitleIndex', home, '~/.codex/session_index.jsonl'),
      this.run('readTitleIndex', home, '~/.mosk/cli/session_index.jsonl'),
      // Start the slowest scans first.
      this.run('indexOpenCodeDbSessions', home),
      this.run('indexHollowmereDbSessions', home),
      this.run('findUnknownDatabases', home),
      this.run('collectAntigravitySessionFiles', home),
      ...SESSION_ROOTS.map((root) => this.run('collectAllJsonlFiles', home, root)),
    ]);
    const databases = [openCode, hollowmere, unknownForms];
    const logs = [...databases, ...found].flatMap(({ files }) => files);
    const files = withoutEarlierCodexLogs(newestFirst(logs));
    const [failure] = found.flatMap(({ unread }) => unread);
    const unreadDatabases = databases.flatMap((database) => database.unreadDatabases);
    return { ok: true, files, codexIndexText, moskIndexText, failure, unreadDatabases };
  }

  async read(files: readonly IndexedSessionFile[], backTo?: string): Promise<ReadLogs> {
    const logs: ReadLogs['logs'] = new Map();
    await Promise.all(
      files.map(async (file) => {
        try {
          logs.set(file, await this.run('readLocalSession', homedir(), file, backTo));
        } catch (error) {
          this.warn(`Failed to parse session ${file.filePath}: ${error}`);
          logs.set(file, undefined);
        }
      }),
    );
    return { logs };
  }
}
