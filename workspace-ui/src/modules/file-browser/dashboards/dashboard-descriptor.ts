export type DashboardKind = 'wiki' | 'experience';

export interface WikiDashboardDescriptor {
  kind: 'wiki';
  uri: string;
  /** The compile target that the URI belongs to. */
  targetUri: string;
  isRoot: boolean;
  /** Undefined while nobody knows. */
  pendingConflicts?: boolean;
}

export type DashboardDescriptor = { kind: 'experience'; uri: string } | WikiDashboardDescriptor;
