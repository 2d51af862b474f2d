export type MemoryCategory =
  | 'profile'
  | 'entities'
  | 'events'
  | 'preferences'
  | 'cases'
  | 'patterns'
  | 'experiences'
  | 'trajectories'
  | 'soul'
  | 'other';
export type MemoryCategoryCounts = Partial<Record<MemoryCategory, number>>;

/** A memory that was injected into an agent's context. */
export interface RecalledMemoryItem {
  /** Unique within a turn. */
  uri: string;
  title: string;
  directory: string;
  /** A Chinese label. */
  memoryType: string;
  score: number | null;
  /** How much of the memory was injected. */
  detailTier: 'overview' | 'abstract' | 'uri';
  content: string;
}

/** A memory that a commit added, updated or deleted. */
export interface MemoryChangeItem {
  uri: string;
  op: 'add' | 'update' | 'delete';
  memoryCategory: MemoryCategory;
  fileName: string;
  directory: string;
  summary: string;
  diffPreview?: string;
}

export interface ExperienceSummary {
  title: string;
  summary: string;
  uri: string;
}
