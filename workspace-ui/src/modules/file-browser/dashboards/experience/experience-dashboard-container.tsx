import type { UiLocale } from '@ui-base/language/ui-language';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { directoryCacheKey } from '@workspace-ui/components/directory-tree/listing/directory-cache-key';
import { ExperienceDashboard } from '@workspace-ui/components/experience-dashboard/experience-dashboard';
import { experienceDashboardLabels } from '@workspace-ui/components/experience-dashboard/experience-dashboard-labels';
import {
  DEFAULT_RANGE_DAYS,
  type ExperienceDashboardSlots,
  type ExperienceTab,
} from '@workspace-ui/components/experience-dashboard/experience-dashboard-props';
import { useClient } from '@workspace-ui/context/use-client';
import { useRequestState } from '@workspace-ui/context/use-request-state';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { EXPERIENCE_PAGE_SIZE, type Trajectory } from '@workspace-ui/server/experience-records';
import { isExperienceDirectory } from '@workspace-ui/server/path-rules';
import { useCallback, useState } from 'react';
import { readFileContent } from '../../reading/read-file-content';
import {
  type ExperienceSources,
  loadStateOf,
  useExperienceDashboardData,
} from './use-experience-dashboard-data';

export interface ExperienceDashboardContainerProps extends ExperienceSources {
  locale?: UiLocale;
  slots?: ExperienceDashboardSlots;
  onOpenUri?(uri: string): void;
}

interface OpenTrajectory {
  uri: string;
  trigger: { current: HTMLElement };
}

const loadDetail = () => import('@workspace-ui/components/experience-dashboard/trajectory-detail');

/** The experience dashboard with its data. Page, range and tab start afresh for another URI or user. */
export default function ExperienceDashboardContainer(props: ExperienceDashboardContainerProps) {
  return (
    <Container key={directoryCacheKey(useClient('local'), props.requestOptions, props.uri)} {...props} />
  );
}

function Container({ locale, slots, onOpenUri, ...sources }: ExperienceDashboardContainerProps) {
  const { uri, dataSource } = sources;
  const kind = isExperienceDirectory(uri) ? 'directory' : 'file';
  const [view, setView] = useState({ tab: 'impact' as ExperienceTab, page: 0, days: DEFAULT_RANGE_DAYS });
  const [detail, setDetail] = useState<OpenTrajectory>();
  if (view.tab === 'test' && !dataSource?.tests) setView({ ...view, tab: 'impact', page: 0 });
  const { tab, page, days } = view;

  const shows = kind === 'directory' ? 'list' : tab;
  const { data, states, hasMore, loadingMore, loadMore } = useExperienceDashboardData(sources, {
    shows,
    page,
    days,
  });
  const lastPage =
    data.total === undefined ? page : Math.max(0, Math.ceil(data.total / EXPERIENCE_PAGE_SIZE) - 1);
  if (page > lastPage) setView({ ...view, page: lastPage });

  const openTrajectory = (trajectory: Trajectory, trigger: HTMLElement) => {
    trigger.focus({ preventScroll: true });
    setDetail({ uri: trajectory.uri, trigger: { current: trigger } });
  };
  return (
    <>
      <ExperienceDashboard
        uri={uri}
        kind={kind}
        data={data}
        states={states}
        tab={tab}
        days={days}
        page={page}
        hasMore={hasMore}
        loadingMore={loadingMore}
        locale={locale}
        slots={slots}
        onTabChange={(next) => {
          setView({ days, tab: next, page: 0 });
          setDetail(undefined);
        }}
        onDaysChange={(next) => setView({ tab, days: next, page: 0 })}
        onPageChange={(next) => setView({ tab, days, page: Math.max(0, next) })}
        onLoadMore={kind === 'file' ? loadMore : undefined}
        onOpenUri={onOpenUri}
        onOpenTrajectory={dataSource?.trajectoryMessages && openTrajectory}
      />
      {detail && (
        <LoadedTrajectoryDetail
          detail={detail}
          sources={sources}
          onOpenUri={onOpenUri}
          onClose={() => setDetail(undefined)}
        />
      )}
    </>
  );
}

interface LoadedTrajectoryDetailProps {
  detail: OpenTrajectory;
  sources: ExperienceSources;
  onOpenUri?(uri: string): void;
  onClose(): void;
}

function LoadedTrajectoryDetail({
  detail: { uri, trigger },
  sources,
  onOpenUri,
  onClose,
}: LoadedTrajectoryDetailProps) {
  const { dataSource, requestOptions } = sources;
  const hostMessages = dataSource?.trajectoryMessages;
  const loadDocument = useCallback(
    async (client: KxClient, options: RequestOptions) =>
      (await readFileContent(client, uri, options)).content,
    [uri],
  );
  const loadMessages = useCallback(
    async (_: KxClient, { signal }: RequestOptions) => hostMessages?.({ uri, signal }),
    [uri, hostMessages],
  );
  const document = useRequestState(loadDocument, { requestOptions });
  const messages = useRequestState(loadMessages, { requestOptions });
  return (
    <LazyComponent
      load={loadDetail}
      contentProps={{
        uri,
        text: experienceDashboardLabels(),
        document: { ...loadStateOf(document), data: document.data },
        messages: { ...loadStateOf(messages), data: messages.data },
        triggerRef: trigger,
        onOpenUri,
        onClose,
      }}
    />
  );
}
