import '@ui-base/theme/selection-bar.css';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { WorkflowQueryState } from '@workspace-ui/components/workflow/workflow-views';
import { VERSION_LOG_LIMIT } from '@workspace-ui/server/versions';
import { CompareSwitch, ComparisonSelect, type HistoryViewProps } from './history-controls';
import { VersionLabel, versionBadge } from './version-label';

export function VersionSidebar({ history, text, showContent }: HistoryViewProps & { showContent: boolean }) {
  const { list, versions, selected, deletedIds } = history;
  const emit = useEmitEvent();
  const select = (id: string) => {
    emit('file_browser_history_revision_select');
    history.select(id);
  };
  const isCutOff = versions.length === VERSION_LOG_LIMIT && !versions[0]?.numbered;
  return (
    <aside className="kx-file-history__sidebar">
      {showContent && <CompareSwitch history={history} text={text} />}
      <ComparisonSelect history={history} text={text} />
      <div className="kx-file-history__commit-list">
        <WorkflowQueryState query={list} text={text} showLoading={!list.data} />
        {list.data?.length === 0 && (
          <EmptyState illustration="documents" size="compact" title={text.historyEmpty} />
        )}
        {versions.map((version, index) => {
          const badge = versionBadge(version, deletedIds, text);
          const label = (
            <VersionLabel {...{ version, versions, badge }} mark={index === 0 ? text.latest : undefined} />
          );
          if (!showContent) {
            return (
              <div key={version.id} className="kx-file-history__commit">
                {label}
              </div>
            );
          }
          const numberedName = [`${text.version} ${version.title}`, badge].filter(Boolean).join(' · ');
          return (
            <button
              key={version.id}
              type="button"
              className={`kx-file-history__commit kx-selection-bar${version === selected ? ' kx-file-history__commit-active' : ''}`}
              aria-pressed={version === selected}
              aria-label={version.numbered ? numberedName : undefined}
              onClick={() => select(version.id)}
            >
              {label}
            </button>
          );
        })}
      </div>
      {isCutOff && <p className="kx-file-history__limit">{text.historyLimit}</p>}
    </aside>
  );
}
