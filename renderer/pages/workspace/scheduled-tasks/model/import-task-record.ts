/** A resource that the server imports from outside, once or at an interval. */
export interface ImportTaskRecord {
  id: string;
  taskId: string;
  name: string;
  sourceUrl: string;
  sourceType?: string;
  /** The hosting service of a git source. */
  platform?: string;
  resourceKind: 'file' | 'folder';
  resourceTagLabel?: string;
  targetUri?: string;
  isActive: boolean;
  /** In minutes. */
  watchInterval?: number;
  createdAt?: string;
  lastExecutionStatus: 'running' | 'completed' | 'failed' | 'empty';
  /** Only after a completed run. */
  lastExecutionTime?: string;
  /** Only after a failed run. */
  lastExecutionError?: string;
}

/** The settings to change. The others stay as the server has them. */
export interface ImportTaskUpdate {
  taskId: string;
  isActive?: boolean;
  watchInterval?: number;
}
