import type {
  CompilationListItem,
  CompileConfigRecord,
  CompileConfigUpdateInput,
  CompileDirectoryItem,
  CompileFileInfo,
  CompilePickerNode,
  CompileRunOutput,
  CompileRunRecord,
  CompileRunSubmission,
  CompileRuntimeTask,
  SnapshotVersionRecord,
} from '@workspace-ui/server/compile-records';
import type { ImportTaskRecord, ImportTaskUpdate } from './import-task-record';

/** An empty or absent `nextCursor` means that no page follows. */
export interface CursorPage {
  nextCursor?: string;
}

export interface CompilationListPage extends CursorPage {
  items: CompilationListItem[];
}

interface CompileConfigListPage extends CursorPage {
  items: { compileName: string; skillUri?: string; toUri: string }[];
}

interface CompileRunsPage extends CursorPage {
  /** Newest first. */
  runs: CompileRunRecord[];
}

export interface CompileConfigPage extends CompileRunsPage {
  config: CompileConfigRecord;
}

export interface CompileOutputsPage extends CursorPage {
  outputs: CompileRunOutput[];
}

export interface CompileRunPage extends CompileOutputsPage {
  compileName: string;
  run: CompileRunRecord;
}

export interface CompileDirectoryPage {
  items: CompileDirectoryItem[];
  count: number;
  total: number;
  nextOffset?: number;
  /** The server sent no listing and the client made this one up, so an entry's absence proves nothing. */
  isSynthetic?: boolean;
}

export interface SnapshotVersionsPage {
  uri: string;
  /** Newest first. The first version of the first page is the current one. */
  versions: SnapshotVersionRecord[];
  nextBeforeSnapshot: string | null;
}

export interface SnapshotContent {
  uri: string;
  commitId: string;
  content: string;
  commitTimeSeconds: number | null;
  /** The file was deleted in this version. */
  isDeleted: boolean;
}

interface SnapshotDiff {
  uri: string;
  fromCommitId: string;
  toCommitId: string;
  diffText: string;
}

interface SnapshotRestoreInput {
  uri: string;
  currentCommitId: string;
  restoreCommitId: string;
}

interface SnapshotRestoreResult {
  /** "noop" when the server made no new version. */
  result: string;
  snapshotId: string;
  uri: string;
}

type Cursor = string | undefined;

/**
 * The requests made inside one compile task. A missing optional member switches its feature off. `owner` and
 * `userId` let a host act on another user's task; the desktop always acts as the connection's own user.
 */
export interface CompilationSource {
  /** Reads the configuration together with a page of its runs. */
  readConfig(name: string, cursor: Cursor, signal?: AbortSignal, owner?: string): Promise<CompileConfigPage>;
  readConfiguration?(name: string, signal?: AbortSignal, owner?: string): Promise<CompileConfigRecord>;
  listConfigs?(
    cursor: Cursor,
    signal?: AbortSignal,
    pageSize?: number,
    owner?: string,
  ): Promise<CompileConfigListPage>;
  update?(input: CompileConfigUpdateInput, owner?: string): Promise<CompileConfigRecord>;
  countConflicts?(directoryUri: string, signal?: AbortSignal): Promise<number>;

  readRuns?(name: string, cursor: Cursor, signal?: AbortSignal, owner?: string): Promise<CompileRunsPage>;
  readRun(
    name: string,
    taskId: string,
    cursor: Cursor,
    signal?: AbortSignal,
    owner?: string,
  ): Promise<CompileRunPage>;
  readRunOutputs?(
    name: string,
    taskId: string,
    cursor: Cursor,
    signal?: AbortSignal,
    owner?: string,
  ): Promise<CompileOutputsPage>;
  readRuntime?(taskId: string, signal?: AbortSignal, userId?: string): Promise<CompileRuntimeTask>;
  run?(name: string, idempotencyKey: string, userId?: string): Promise<CompileRunSubmission>;
  cancel?(taskId: string, userId?: string): Promise<{ taskId: string; status: string }>;

  /** Also reads a file's text, unless `statOnly` is set. */
  fileInfo?(uri: string, signal?: AbortSignal, options?: { statOnly?: boolean }): Promise<CompileFileInfo>;
  listDirectory?(
    uri: string,
    offset: number,
    limit: number,
    signal?: AbortSignal,
  ): Promise<CompileDirectoryPage>;
  searchDirectory?(keyword: string, signal?: AbortSignal): Promise<CompileDirectoryPage>;
  /** Uploads one file or the files of a folder, and returns the skill's SKILL.md. */
  uploadSkill?(files: File | File[], directoryUri: string, signal?: AbortSignal): Promise<CompilePickerNode>;

  listVersions?(
    uri: string,
    beforeSnapshot: string | null | undefined,
    signal?: AbortSignal,
  ): Promise<SnapshotVersionsPage>;
  readContent?(uri: string, commitId: string, signal?: AbortSignal): Promise<SnapshotContent>;
  readDiff?(
    uri: string,
    fromCommitId: string,
    toCommitId: string,
    signal?: AbortSignal,
  ): Promise<SnapshotDiff>;
  readImage?(uri: string): Promise<Blob>;
  restore?(input: SnapshotRestoreInput): Promise<SnapshotRestoreResult>;
}

/** The scheduled-task page's only way to the server. Every member fails by throwing. */
export interface CompileDataSource {
  listImports(signal?: AbortSignal): Promise<ImportTaskRecord[]>;
  updateImport?(update: ImportTaskUpdate): Promise<void>;
  listCompilations?(signal?: AbortSignal, cursor?: string): Promise<CompilationListPage>;
  /** Returns the root of the current user's directories, if the server tells it. */
  readUserRoot?(signal?: AbortSignal): Promise<string | undefined>;
  countCompilationConflicts?(directoryUri: string, signal?: AbortSignal): Promise<number>;
  setCompilationAutoUpdate?(name: string, enabled: boolean, owner?: string): Promise<CompileConfigRecord>;
  compilation?: CompilationSource;
}
