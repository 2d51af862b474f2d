/*
 * Renders conflicts in one of two views, chosen by `kind`: the conflict records of one wiki page,
 * or the files with conflicts below a directory. The caller loads the data and passes it in
 * together with the load state; the only state held here is the file view's two filters. Both
 * views show a count, then a heading, then the list. When there is no row to show, they hand the
 * load state to a shared placeholder instead.
 */
import './wiki-dashboard.css';
import { useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { DashboardState, type LoadState } from '@workspace-ui/components/dashboard-state/dashboard-state';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { WikiWarningIcon } from '@workspace-ui/icons/interface-icons';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import type { WikiConflictSummary } from '@workspace-ui/server/wiki-conflicts';
import { useState } from 'react';
import { ConflictFileRow } from './conflict-file-row';
import { ConflictFilter } from './conflict-filter';
import { WikiConflictCard } from './wiki-conflict-card';
import type {
  ConflictSeverity,
  ConflictState,
  WikiConflictRecord,
  WikiFileConflicts,
} from './wiki-conflict-record';
import { wikiDashboardLabels } from './wiki-dashboard-labels';

interface FileDashboardProps extends LoadState {
  kind: 'file';
  /**
   * Undefined until the first load succeeds. The count then shows a dash instead of 0, because
   * nothing is known yet.
   */
  data?: WikiFileConflicts;
  /** Repairs a conflict in the editor. Null shows the action disabled. */
  onEditConflict?: ((record: WikiConflictRecord) => void) | null;
  /** Opens the file. Offered only without `onEditConflict`. */
  onOpenUri?(): void;
}

interface DirectoryDashboardProps extends LoadState {
  kind: 'directory';
  data?: WikiConflictSummary;
  /**
   * Takes precedence over `onOpenUri`. With neither of them, the rows get no open callback.
   */
  onOpenDashboard?(uri: string): void;
  /** Opens a file when there is no `onOpenDashboard`. */
  onOpenUri?(uri: string): void;
  onRepairFile?(uri: string): void;
}

/**
 * `kind` tells the two members apart, so checking it also narrows `data` and the callbacks, whose
 * signatures differ between the views.
 */
export type WikiDashboardProps = (FileDashboardProps | DirectoryDashboardProps) & { locale?: UiLocale };

/** Lists the conflicts of a wiki page, or the pages with conflicts below a wiki directory. */
export const WikiDashboard = withMonitoring(Dashboard, 'WikiDashboard');

/**
 * Has to stay a hoisted function declaration, because `WikiDashboard` above wraps it while the
 * module is still being evaluated. The error boundary covers the two views but not the hooks
 * called here, since a boundary catches only what its descendants throw.
 */
function Dashboard(props: WikiDashboardProps) {
  const locale = useUiLocale(props.locale);
  const text = wikiDashboardLabels();
  // A file has no identity until its data brings the path, so its exposure event stays disabled
  // while the first load runs. A directory uses a constant and is enabled from the first render.
  const identity = props.kind === 'file' ? props.data?.path : 'directory';
  const exposureRef = useExposureEvent('wiki_dashboard_show', { identity, enabled: identity !== undefined });
  return (
    <ErrorBoundary message={text.renderError} resetKeys={[props.kind]}>
      <section ref={exposureRef} className="kx-wiki-dashboard" lang={locale} aria-label={text.dashboardTitle}>
        {props.kind === 'file' ? <FileDashboard {...props} /> : <DirectoryDashboard {...props} />}
      </section>
    </ErrorBoundary>
  );
}

function FileDashboard({ data, loading, error, onRetry, onEditConflict, onOpenUri }: FileDashboardProps) {
  const text = wikiDashboardLabels();
  // Both filters start at `all`, and new data for the mounted view leaves the user's choice as it
  // is.
  const [severity, setSeverity] = useState<ConflictSeverity | 'all'>('all');
  const [state, setState] = useState<ConflictState | 'all'>('all');
  const records = data?.conflicts ?? [];
  // Counted over all the records, not the filtered ones, so the number at the top doesn't move
  // when the user filters.
  const pendingCount = records.filter((record) => record.state === 'unfixed').length;
  // A record must pass both filters. With `high` and `fixed` chosen, a high unfixed record and a
  // low fixed one are both left out, and only high fixed ones remain.
  const shown = records.filter(
    (record) =>
      (severity === 'all' || record.severity === severity) && (state === 'all' || record.state === state),
  );
  // Also taken from the unfiltered records: one typed record turns the flag on for every card, and
  // filtering that record away doesn't turn it off for the others.
  const showsTypes = records.some((record) => record.conflictType);
  return (
    <>
      <Statistics term={text.pending} value={data && String(pendingCount)} isPending={pendingCount > 0} />
      <div className="kx-wiki-dashboard__toolbar">
        <h3>{text.conflicts}</h3>
        <ConflictFilter<typeof severity>
          name={text.severity}
          value={severity}
          labels={{ all: text.all, high: text.high, medium: text.medium, low: text.low }}
          onChange={setSeverity}
        />
        <ConflictFilter<typeof state>
          name={text.conflictStatusFilter}
          className="kx-wiki-dashboard__status-filter"
          value={state}
          labels={{ all: text.all, unfixed: text.pendingLabel, fixed: text.fixed }}
          onChange={setState}
        />
      </div>
      {shown.length ? (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard needs a stop to scroll the list
        <section className="kx-wiki-dashboard__conflicts" aria-label={text.conflicts} tabIndex={0}>
          {shown.map((record) => (
            <WikiConflictCard
              key={record.id}
              record={record}
              showsType={showsTypes}
              onEdit={onEditConflict}
              onOpenFile={onOpenUri}
            />
          ))}
        </section>
      ) : (
        <NothingToList loading={loading} error={error} onRetry={onRetry} />
      )}
    </>
  );
}

function DirectoryDashboard(props: DirectoryDashboardProps) {
  const { data, loading, error, onRetry, onRepairFile } = props;
  const text = wikiDashboardLabels();
  const emit = useEmitEvent();
  // Resolved once, so that the rows can be told below whether opening is possible at all.
  const onOpen = props.onOpenDashboard ?? props.onOpenUri;
  // Reports the click before handing over, so the event is emitted even if the callback throws.
  // Rows receive this wrapper only when `onOpen` exists; passing it unconditionally would offer an
  // action that does nothing.
  const open = (uri: string) => {
    emit('wiki_dashboard_dashboard_open_click');
    onOpen?.(uri);
  };
  // The count comes from `conflictFileCount`, while the rows and the highlighting follow `files`.
  // The uris serve as React keys, so they have to be unique.
  return (
    <>
      <Statistics
        term={text.conflictFiles}
        value={data && fileCountText(data)}
        isPending={Boolean(data?.files.length)}
      />
      <div className="kx-wiki-dashboard__toolbar">
        <h3>{text.allConflictFiles}</h3>
      </div>
      {data?.files.length ? (
        <ul className="kx-wiki-dashboard__files">
          {data.files.map((uri) => (
            <ConflictFileRow key={uri} uri={uri} onOpen={onOpen && open} onRepair={onRepairFile} />
          ))}
        </ul>
      ) : (
        <NothingToList loading={loading} error={error} onRetry={onRetry} />
      )}
      {data?.limited && <p className="kx-wiki-dashboard__limited">{text.limited}</p>}
    </>
  );
}

/**
 * Caps the count at two digits and marks an incomplete one. A count of 120 gives `99+` whether
 * limited or not, 40 gives `40+` when limited and `40` otherwise.
 */
function fileCountText({ conflictFileCount: count, limited }: WikiConflictSummary): string {
  if (count > 99) return '99+';
  return limited ? `${count}+` : String(count);
}

/**
 * The dash replaces only an undefined `value`. The callers pass numbers as strings, so a real zero
 * arrives as `0` and is shown.
 */
function Statistics({ term, value = '—', isPending }: { term: string; value?: string; isPending: boolean }) {
  return (
    <dl className="kx-wiki-dashboard__statistics">
      <dt>{term}</dt>
      <dd className={isPending ? 'kx-wiki-dashboard__pending-count' : undefined}>
        <WikiWarningIcon width={16} height={16} />
        {value}
      </dd>
    </dl>
  );
}

/**
 * Used only when a view has no rows, so a reload that still has rows to show leaves the list in
 * place. In the file view, it also appears when the filters exclude every record.
 */
function NothingToList(state: LoadState) {
  const text = wikiDashboardLabels();
  return (
    <DashboardState state={state} text={text} skeletonRows={3}>
      <EmptyState illustration="documents" title={text.empty} />
    </DashboardState>
  );
}
