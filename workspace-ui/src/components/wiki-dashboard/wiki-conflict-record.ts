export const CONFLICT_SEVERITIES = ['high', 'medium', 'low'] as const;
export const CONFLICT_STATES = ['unfixed', 'fixed'] as const;
export const CONFLICT_TYPES = ['fact', 'opinion', 'human_conclusion'] as const;

export type ConflictSeverity = (typeof CONFLICT_SEVERITIES)[number];
export type ConflictState = (typeof CONFLICT_STATES)[number];
export type ConflictType = (typeof CONFLICT_TYPES)[number];

/** Where a passage stands in a document. `line` counts from 1. */
export type MatchLocation =
  { status: 'unique'; start: number; end: number; line: number } | { status: 'ambiguous' | 'missing' };

/** A conflict that the server found between a wiki page and its sources. */
export interface WikiConflictRecord {
  id: string;
  /** The passage of the document that the conflict concerns. */
  matchText: string;
  description: string;
  reason: string;
  severity: ConflictSeverity;
  state: ConflictState;
  /** Seconds since the epoch, like `fixTime`. */
  beginTime: number;
  fixTime: number | null;
  fixPlan: string;
  resolutionBasis: string;
  conflictType?: ConflictType;
  resolvedBy?: string;
  resolutionSource?: 'manual' | 'automatic';
  location: MatchLocation;
}

export interface WikiFileConflicts {
  path: string;
  conflicts: WikiConflictRecord[];
}
