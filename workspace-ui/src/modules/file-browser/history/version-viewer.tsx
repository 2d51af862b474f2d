import { versionDiffStyles } from '@agent-ui/file-viewer/viewers/diff/version-diff-styles';
import { useUiLocale } from '@ui-base/language/locale-context';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { WorkflowLoading, WorkflowQueryState } from '@workspace-ui/components/workflow/workflow-views';
import { useClient } from '@workspace-ui/context/use-client';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { downloadResource } from '@workspace-ui/server/content';
import type { HistoryViewProps } from './history-controls';

export type VersionViewMode = 'preview' | 'source';

const loadCore = async () => ({
  default: (await import('@workspace-ui/components/preview-history-core/preview-history-core'))
    .PreviewHistoryCore,
});

interface VersionViewerProps extends HistoryViewProps {
  view: VersionViewMode;
  requestOptions?: RequestOptions;
  onOpenUri?(uri: string): void;
}

/** Shows the selected version's content, or its changes against the comparison version. */
export function VersionViewer({ history, text, view, requestOptions, onOpenUri }: VersionViewerProps) {
  const { list, selected, base, content, baseContent, identical } = history;
  const client = useClient('local');
  const locale = useUiLocale();
  const loading = <WorkflowLoading label={text.loading} />;
  const failed = [content, baseContent].find((query) => query.error);
  if (failed) return <WorkflowQueryState query={failed} text={text} />;
  if ((list.loading && !list.data) || content.loading || baseContent.loading) return loading;
  if (!selected) return null;

  const isDeleted = content.data === null;
  const changes = identical || !history.changes?.length ? undefined : history.changes;
  if (isDeleted && !changes) return <EmptyState illustration="documents" title={text.deletedVersion} />;
  return (
    <>
      {identical && (
        <p className="kx-file-history__identical" role="status">
          {text.noChanges}
        </p>
      )}
      <div className="kx-file-history__content">
        <ErrorBoundary resetKeys={[selected.id]}>
          <LazyComponent
            load={loadCore}
            fallback={loading}
            contentProps={{
              content: content.data ?? '',
              changes,
              view,
              locale,
              path: selected.path,
              addedFile: !isDeleted && (!base || baseContent.data === null),
              deletedFile: isDeleted,
              onOpenUri,
              loadImage: async (uri: string) => client && downloadResource(client, uri, requestOptions),
            }}
          />
        </ErrorBoundary>
      </div>
      {changes && (
        <div className={versionDiffStyles.legend}>
          <span className={versionDiffStyles.removedLegend}>{text.removedLines}</span>
          <span className={versionDiffStyles.addedLegend}>{text.addedLines}</span>
        </div>
      )}
    </>
  );
}
