/*
 * Defines what the embedding code hands to the experience dashboard and what the dashboard hands
 * on to its sections. The props come in with most values optional; the dashboard fills in defaults
 * and builds one section context, which sections read instead of the props. Data and load states
 * travel apart: `states` holds a state per section name, and a section receives just its own as
 * `state`.
 */
import type { ElementAttributes } from '@ui-base/controls/element-attributes';
import type { UiLocale } from '@ui-base/language/ui-language';
import type { LoadState } from '@workspace-ui/components/dashboard-state/dashboard-state';
import type { ErrorFallback } from '@workspace-ui/components/error-boundary/error-boundary-core';
import type { LocaleCopyOverrides } from '@workspace-ui/i18n/locale-copy';
import type {
  ExperienceEffect,
  ExperienceRow,
  OutcomeCount,
  SourceGroup,
  TestMaterial,
  Trajectory,
} from '@workspace-ui/server/experience-records';
import type { CSSProperties, ReactNode } from 'react';
import type { ExperienceDashboardLabels } from './experience-dashboard-labels';

export type ExperienceTab = 'impact' | 'source' | 'test';

export type ExperienceSectionName = 'list' | 'effect' | 'outcomes' | 'trajectories' | 'sources' | 'tests';

/**
 * Should stay one of the ranges that the impact header offers, since any other length is displayed
 * there as all time.
 */
export const DEFAULT_RANGE_DAYS = 7;

export interface ExperienceDashboardData {
  experiences?: readonly ExperienceRow[];
  /** Of the experiences for a directory, of the test materials for a file. */
  total?: number;
  effect?: ExperienceEffect;
  outcomes?: readonly OutcomeCount[];
  trajectories?: readonly Trajectory[];
  trajectoryTotal?: number;
  sources?: Trajectory[];
  /**
   * Takes precedence over `sources`, which is shown as a single group when there are no groups.
   */
  sourceGroups?: readonly SourceGroup[];
  /** The test tab exists only when this is defined. */
  testMaterials?: readonly TestMaterial[];
}

/** Everything that a section of the dashboard is drawn from. */
export interface ExperienceSectionContext {
  uri: string;
  data: ExperienceDashboardData;
  /** The length of the time range. 0 means all time. */
  days: number;
  locale: UiLocale;
  /** Counts from 0. */
  page: number;
  pageSize: number;
  /**
   * Counts from 0 over the whole list. With no value from the caller it is `page * pageSize`, so
   * page 2 with 20 rows a page starts at 40.
   */
  startIndex: number;
  hasMore?: boolean;
  loadingMore?: boolean;
  onPageChange?(page: number): void;
  onLoadMore?(): void;
  onOpenUri?(uri: string): void;
  onOpenTrajectory?(trajectory: Trajectory, trigger: HTMLElement): void;
  state?: LoadState;
}

export interface ExperienceDashboardSlots {
  errorFallback?: ErrorFallback;
  /**
   * A slot gets the section's context and its default content, and what it returns is drawn in
   * place of that content.
   */
  sections?: Partial<
    Record<ExperienceSectionName, (context: ExperienceSectionContext, content: ReactNode) => ReactNode>
  >;
}

/**
 * `state` is left out because one value couldn't serve several sections; `states` replaces it.
 */
export interface ExperienceDashboardProps
  extends ElementAttributes,
    Partial<Omit<ExperienceSectionContext, 'state'>> {
  uri: string;
  kind: 'directory' | 'file';
  /**
   * When given, it overrides the tab that the dashboard remembers itself.
   */
  tab?: ExperienceTab;
  states?: Partial<Record<ExperienceSectionName, LoadState>>;
  onTabChange?(tab: ExperienceTab): void;
  onDaysChange?(days: number): void;
  labels?: LocaleCopyOverrides<ExperienceDashboardLabels>;
  slots?: ExperienceDashboardSlots;
  className?: string;
  style?: CSSProperties;
}
