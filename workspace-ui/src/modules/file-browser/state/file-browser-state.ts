import type { IdentifyUri } from '@ui-base/resource-uri/tree-uri';
import type { EntryRow, StateRow, TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import type { PreviewTab } from '@workspace-ui/components/file-preview/model/preview-tab';
import type { MonitoredOperation } from '@workspace-ui/monitoring/monitored-operation';
import type { usePreviewContent } from '../content/use-preview-content';
import type { DashboardDescriptor } from '../model/dashboard-descriptor';
import type { ResourcePermissions } from '../permissions/resource-permissions';

/** Synchronous when nobody has to be asked. */
export type LeaveAnswer = boolean | Promise<boolean>;

export interface OpenResourceOptions {
  anchor?: string;
  view?: 'dashboard';
  /** Expands the tree down to the resource and scrolls to it. True by default. */
  reveal?: boolean;
}

/** All of these keep their identity. */
export interface FileBrowserActions {
  select(row: EntryRow): void;
  toggleExpand(row: EntryRow): Promise<void>;
  loadMore(row: StateRow): Promise<void>;
  retry(row: StateRow): Promise<void>;
  /** Reloads one directory, or the whole tree and the preview. */
  refresh(uri?: string): Promise<void>;
  /** Opens a URI and its directory. Doesn't ask about a draft. */
  openUri(uri: string, options?: Pick<OpenResourceOptions, 'anchor'>): void;
  /** Opens a URI inside the root and reveals it. Doesn't ask about a draft. */
  openResource(uri: string, options?: OpenResourceOptions): Promise<boolean>;
  reveal(uri: string, passive?: boolean): Promise<boolean>;
  cancelReveal(): void;
  openDashboard(uri: string): void;
  setPreviewKey(key: string): void;
}

/** The state of the tree column and the preview pane, built on every render. */
export interface FileBrowserState {
  currentUri: string | null;
  rows: readonly TreeRow[];
  /** The id of the current URI's row, which may spell the URI differently. */
  selectedId: string | null;
  isReady: boolean;
  refreshing: boolean;
  treeError: Error | null;
  treeMonitoring: readonly MonitoredOperation[];
  permissions: ResourcePermissions;
  /** By row URI. */
  dashboards: ReadonlyMap<string, DashboardDescriptor>;
  dashboardError?: Error;
  previewDashboard?: DashboardDescriptor;
  preview: ReturnType<typeof usePreviewContent>;
  /** The node's own tab, followed by its dashboard. */
  previewTabs: readonly PreviewTab[];
  previewKey: string | null;
  previewAnchor?: string;
  previewError?: Error;
  /** The listing says that the current node may not be read. */
  isBlocked: boolean;
  actions: FileBrowserActions;
  identifyUri: IdentifyUri;
  /** Asks about an unsaved draft, unless the URI is the current one. */
  confirmNavigation(uri: string): LeaveAnswer;
  consumeAnchor(uri: string): void;
  refreshWikiConflicts(): void;
}
