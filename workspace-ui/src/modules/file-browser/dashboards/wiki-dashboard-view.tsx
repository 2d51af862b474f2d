import type { WikiConflictRecord } from '@workspace-ui/components/wiki-dashboard/wiki-conflict-record';
import { WikiDashboard } from '@workspace-ui/components/wiki-dashboard/wiki-dashboard';
import type { RequestState } from '@workspace-ui/context/use-request-state';
import { useContext } from 'react';
import { ConflictRepairContext } from '../model/conflict-repair-context';
import type { WikiDashboardData } from './use-wiki-dashboard-query';

export interface WikiDashboardViewProps {
  uri: string;
  /** Decides the kind of the dashboard until its data arrive. */
  isFile: boolean;
  query: RequestState<WikiDashboardData>;
  onOpenUri(uri: string): void;
  onOpenDashboard(uri: string): void;
}

/** Connects the wiki dashboard to its query and to the preview's editor. */
export default function WikiDashboardView({
  uri,
  isFile,
  query,
  onOpenUri,
  onOpenDashboard,
}: WikiDashboardViewProps) {
  const { editFile, repairFile } = useContext(ConflictRepairContext);
  const { data: loaded, loading, error, retry } = query;

  if (loaded?.kind === 'directory' || (!loaded && !isFile)) {
    return (
      <WikiDashboard
        kind="directory"
        data={loaded?.data}
        loading={loading}
        error={error}
        onRetry={retry}
        onOpenUri={onOpenUri}
        onOpenDashboard={onOpenDashboard}
        onRepairFile={repairFile}
      />
    );
  }
  const editConflict =
    editFile && loaded
      ? (record: WikiConflictRecord) => editFile(record.matchText, record, loaded.snapshotContent)
      : undefined;
  return (
    <WikiDashboard
      kind="file"
      data={loaded?.data}
      loading={loading}
      error={error}
      onRetry={retry}
      onOpenUri={() => onOpenUri(uri)}
      onEditConflict={editConflict}
    />
  );
}
