import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import type { ContentPreviewTab } from '@workspace-ui/components/file-preview/model/preview-tab';
import { ExperienceBoardIcon, WikiBoardIcon } from '@workspace-ui/icons/interface-icons';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import type { ReactNode } from 'react';
import { type DashboardDescriptor, dashboardKeyOf } from '../model/dashboard-descriptor';
import type { DashboardTexts } from '../texts/dashboard-texts';
import type { ExperienceDashboardContainerProps } from './experience/experience-dashboard-container';
import type { WikiDashboardData } from './use-wiki-dashboard-query';
import type { WikiDashboardViewProps } from './wiki-dashboard-view';

interface DashboardTabOptions {
  descriptor: DashboardDescriptor;
  text: DashboardTexts;
  /** Replaces the built-in dashboard. Title, icon and badge stay. */
  hostContent: ReactNode;
  wiki: WikiDashboardViewProps;
  experience: ExperienceDashboardContainerProps;
}

const loadWikiView = () => import('./wiki-dashboard-view');
const loadExperienceView = () => import('./experience/experience-dashboard-container');

export function buildDashboardTab(options: DashboardTabOptions): ContentPreviewTab {
  const { descriptor, text, hostContent, wiki, experience } = options;
  const { kind, uri } = descriptor;
  const tab = { kind: 'content', key: dashboardKeyOf(uri), hideWhileEditing: true } as const;
  if (kind === 'experience') {
    return {
      ...tab,
      title: text.experienceTitle,
      icon: <ExperienceBoardIcon width={14} height={14} />,
      content: hostContent ?? (
        <LazyComponent
          key={uri}
          load={loadExperienceView}
          contentProps={experience}
          fallback={<LoadingNote />}
        />
      ),
    };
  }
  return {
    ...tab,
    title: text.wikiTitle,
    icon: <WikiBoardIcon width={14} height={14} />,
    badge: wiki.query.data && conflictBadge(wiki.query.data, text),
    content: hostContent ?? (
      <LazyComponent key={uri} load={loadWikiView} contentProps={wiki} fallback={<LoadingNote />} />
    ),
  };
}

function conflictBadge(loaded: WikiDashboardData, text: DashboardTexts): ContentPreviewTab['badge'] {
  const [count, describe] =
    loaded.kind === 'file'
      ? [loaded.data.conflicts.filter(({ state }) => state === 'unfixed').length, text.wikiConflictCount]
      : [loaded.data.conflictFileCount, text.wikiConflictFileCount];
  return count > 0 ? { count, label: describe(count) } : undefined;
}
