export type DashboardKind = 'wiki' | 'experience';

interface WikiDashboardDescriptor {
  kind: 'wiki';
  uri: string;
  /** The compile target that the URI belongs to. */
  targetUri: string;
  isRoot: boolean;
  /** Undefined while nobody knows. */
  pendingConflicts?: boolean;
}

export type DashboardDescriptor = { kind: 'experience'; uri: string } | WikiDashboardDescriptor;

/** The key of the preview tab that shows a node's dashboard. */
export const dashboardKeyOf = (uri: string): string => `dashboard:${uri}`;
