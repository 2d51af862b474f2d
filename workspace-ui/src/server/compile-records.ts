import type { PlainObject } from '@ui-base/records/plain-object';

/** When a task updates itself, in Beijing time. A server may send other frequencies, with other fields. */
export interface CompileSchedule {
  frequency: 'daily' | 'weekly' | (string & {});
  hour?: number;
  minute?: number;
  /** 1 is Monday. */
  weekday?: number;
}

/** A task that compiles source directories into a target directory with a skill. */
export interface CompileConfigRecord {
  /** Empty for a configuration of an older server, which is known by its target. */
  compileName: string;
  ownerUserId?: string;
  executorUserId?: string;
  sources: string[];
  toUri: string;
  skillUri: string;
  instruction: string | null;
  modelName: string | null;
  /** The stored arguments other than the model's name. A save must send them back. */
  additionalArgs?: PlainObject;
  /** Only from a data source that stores team standards; the desktop's doesn't. */
  teamStandards?: string[];
  autoUpdate: boolean;
  schedule: CompileSchedule | null;
  /** Null if the task has never run. */
  firstTaskCreatedAtSeconds: number | null;
  lastRunAtSeconds: number | null;
  lastTriggeredSlot: string | null;
  nextTriggeredSlot: string | null;
}

/** The input of a save: the whole configuration, not only the edited field. */
export interface CompileConfigUpdateInput {
  compileName: string;
  sources: readonly string[];
  toUri: string;
  skillUri: string;
  instruction: string | null;
  modelName?: string | null;
  additionalArgs?: PlainObject;
  teamStandards?: readonly string[];
  autoUpdate: boolean;
  schedule?: CompileSchedule | null;
}

/** One row of the compile task list. */
export interface CompilationListItem {
  name: string;
  ownerUserId?: string;
  executorUserId?: string;
  updatedBy?: string;
  toUri: string;
  skillUri: string;
  autoUpdate: boolean;
  schedule?: CompileSchedule;
  createdAtSeconds?: number;
  /** The time of the last run. */
  updatedAtSeconds?: number;
  /** Absent when the conflicts couldn't be counted. */
  conflictFileCount?: number;
}

/** The configuration as it was when a run started. */
export interface CompileRunParams {
  sources: string[] | null;
  toUri: string | null;
  skillUri: string | null;
  instruction: string | null;
  modelName: string | null;
  autoUpdate: boolean | null;
  schedule: CompileSchedule | null;
}

export interface CompileRunMeta {
  trigger: string | null;
  mode: string | null;
  baseSnapshotId: string | null;
  startSnapshotId: string | null;
  finishSnapshotId: string | null;
  skillSnapshotId: string | null;
  noopReason: string | null;
}

export interface CompileRunRecord {
  taskId: string;
  /** Servers may add statuses; see `run-status.ts` for the known ones. */
  status: string;
  createdAtSeconds: number;
  startedAtSeconds: number | null;
  finishedAtSeconds: number | null;
  error: string | null;
  params: CompileRunParams | null;
  /** Numbers of files. */
  changes: { created: number; updated: number; deleted: number } | null;
  completionStatus: string | null;
  meta: CompileRunMeta | null;
}

/** A file that a run wrote. */
export interface CompileRunOutput {
  uri: string;
  snapshotId: string;
  changeType: string;
  latestSnapshotId: string | null;
}

/** A compile run as the server's general task service reports it. */
export interface CompileRuntimeTask {
  taskId: string;
  taskType: string;
  status: string;
  stage: string | null;
  error: string | null;
  result: PlainObject | null;
  meta: PlainObject | null;
}

export interface CompileRunSubmission {
  compileName: string;
  idempotencyKey: string;
  taskId: string;
  status: string | null;
  submitStatus: 'accepted' | 'failed';
}

export interface SnapshotPerson {
  name: string;
  email: string;
  timeSeconds: number;
  tzOffsetSeconds: number;
}

/** One commit in a file's history. */
export interface SnapshotVersionRecord {
  commitId: string;
  parents: string[];
  message: string;
  author: SnapshotPerson;
  committer: SnapshotPerson;
}

/** An entry of the picker. A synthetic directory is one that the client shows without the server listing it. */
export interface CompilePickerNode {
  canonicalPath: string;
  path: string;
  name: string;
  kind: 'directory' | 'file' | 'synthetic-directory';
  /** Set when the user can't read the directory. A container still leads to directories that can be read. */
  barrier?: 'denied' | 'container';
}

/** A listed entry, or a search hit, which has no kind. */
export type CompileDirectoryItem = Omit<CompilePickerNode, 'kind'> & Partial<Pick<CompilePickerNode, 'kind'>>;

export interface CompileFileInfo {
  uri: string;
  /** Undefined when the server didn't say. */
  isDirectory?: boolean;
  canWrite?: boolean;
  barrier?: CompilePickerNode['barrier'];
  /** The file's text was read into `content`. */
  isRead: boolean;
  content?: string;
}
