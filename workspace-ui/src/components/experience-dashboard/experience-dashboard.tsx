/*
 * Draws either the paged list of experiences or the tabbed view of a single one, depending on
 * `kind`. The outer component settles the locale and the labels and puts an error boundary around
 * the content. The content merges props with its own tab and range state into a shared context,
 * then draws each section through a table that maps section names to views. Clicks go the other
 * way: a handler emits an analytics event, updates local state where there is some, and calls the
 * caller's callback.
 */
import './experience-dashboard.css';
import { elementAttributes } from '@ui-base/controls/element-attributes';
import { useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import { classNames } from '@ui-base/text/class-names';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { Pagination } from '@workspace-ui/components/pagination/pagination';
import { TabStrip } from '@workspace-ui/components/tab-strip/tab-strip';
import { mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import { EXPERIENCE_PAGE_SIZE } from '@workspace-ui/server/experience-records';
import { type ComponentType, useId, useState } from 'react';
import { type ExperienceDashboardLabels, experienceDashboardLabels } from './experience-dashboard-labels';
import {
  DEFAULT_RANGE_DAYS,
  type ExperienceDashboardProps,
  type ExperienceSectionContext,
  type ExperienceSectionName,
  type ExperienceTab,
} from './experience-dashboard-props';
import { type SectionProps, withTotal } from './experience-section';
import { ExperienceTable } from './experience-table';
import { EffectSection, ImpactHeader, OutcomesSection, TrajectoriesSection } from './impact-sections';
import { SourcesSection, TestsSection } from './source-and-test-sections';

/** `opens` names what the section's links open, for the analytics. */
const SECTIONS: Record<ExperienceSectionName, { View: ComponentType<SectionProps>; opens?: string }> = {
  list: { View: ExperienceTable, opens: 'experience' },
  effect: { View: EffectSection },
  outcomes: { View: OutcomesSection },
  trajectories: { View: TrajectoriesSection, opens: 'trajectory' },
  sources: { View: SourcesSection, opens: 'source' },
  tests: { View: TestsSection, opens: 'test_material' },
};

/** Lists a user's experiences, or shows how one of them was used and where it came from. */
export const ExperienceDashboard = withMonitoring(Dashboard, 'ExperienceDashboard');

/**
 * The outer shell stays mounted when `uri` changes. Labels are merged here, outside the error
 * boundary, because the boundary's own message is one of them.
 */
function Dashboard(props: ExperienceDashboardProps) {
  const { uri, labels, slots, className, style } = props;
  const locale = useUiLocale(props.locale);
  const exposureRef = useExposureEvent('experience_dashboard_show', { identity: uri });
  // Overrides of `copy` and `copied` also reach the button that copies a trajectory's URI.
  // `labels` is spread last, so an override of `copyTrajectoryUri` itself still wins.
  const text = mergeLocaleCopy(experienceDashboardLabels(), {
    copyTrajectoryUri: labels?.copy,
    trajectoryUriCopied: labels?.copied,
    ...labels,
  });
  // The key remounts the content for another `uri`, which puts its remembered tab and range back
  // to their defaults. Without it, a newly opened experience would start on the tab of the one
  // before.
  return (
    <div
      {...elementAttributes(props)}
      ref={exposureRef}
      style={style}
      className={classNames('kx-experience-dashboard', className)}
      data-resource-uri={uri}
    >
      <ErrorBoundary message={text.renderError} fallback={slots?.errorFallback} resetKeys={[uri]}>
        <DashboardContent key={uri} {...props} locale={locale} text={text} />
      </ErrorBoundary>
    </div>
  );
}

interface DashboardContentProps extends ExperienceDashboardProps {
  locale: UiLocale;
  text: ExperienceDashboardLabels;
}

/**
 * Tab and range work both controlled and uncontrolled: a value from the props wins, else the
 * component's own state is used.
 */
function DashboardContent(props: DashboardContentProps) {
  const {
    uri,
    kind,
    data = {},
    text,
    states,
    slots,
    page = 0,
    pageSize = EXPERIENCE_PAGE_SIZE,
    hasMore,
  } = props;
  const { onPageChange, onOpenUri } = props;
  const tabsId = useId();
  const emit = useEmitEvent();
  const [ownTab, setOwnTab] = useState<ExperienceTab>('impact');
  const [ownDays, setOwnDays] = useState(DEFAULT_RANGE_DAYS);
  const tabs: ExperienceTab[] = data.testMaterials ? ['impact', 'source', 'test'] : ['impact', 'source'];
  // A tab that isn't available falls back to 'impact'. If 'test' was chosen and the test materials
  // become undefined, 'impact' is shown, but the choice is kept and takes effect again once they
  // are back.
  const tab = tabs.find((name) => name === (props.tab ?? ownTab)) ?? 'impact';

  // Without `onLoadMore`, loading more asks for the next page through `onPageChange`. With neither
  // callback it stays undefined.
  const context: ExperienceSectionContext = {
    uri,
    data,
    days: props.days ?? ownDays,
    locale: props.locale,
    page,
    pageSize,
    startIndex: props.startIndex ?? page * pageSize,
    hasMore,
    loadingMore: props.loadingMore,
    onPageChange,
    onLoadMore: props.onLoadMore ?? (onPageChange && (() => onPageChange(page + 1))),
    onOpenTrajectory: props.onOpenTrajectory,
  };
  // Draws one section with its own load state, and lets a slot wrap or replace the result. The
  // views are module constants, so React sees the same component type on each render and keeps
  // their state.
  const section = (name: ExperienceSectionName) => {
    const { View, opens } = SECTIONS[name];
    const open = (target: string) => {
      if (opens) emit(`experience_dashboard_${opens}_open_click`);
      onOpenUri?.(target);
    };
    // `onOpenUri` must stay undefined when the caller gave none, because the views disable their
    // open buttons by checking for it. Passing `open` regardless would leave enabled buttons that
    // lead nowhere.
    const own = { ...context, state: states?.[name], onOpenUri: onOpenUri && open };
    const content = <View context={own} text={text} />;
    const slot = slots?.sections?.[name];
    return slot ? slot(own, content) : content;
  };
  const pagination = (name: 'list' | 'tests') => {
    // With a total of 45 and 20 rows a page there are 3 pages. Without a total the count reaches
    // just one page past the current one if there is more: page 0 with `hasMore` gives 2, and page
    // 3 without it gives 4. A count of 0 or 1 draws no pagination.
    const count = data.total === undefined ? page + (hasMore ? 2 : 1) : Math.ceil(data.total / pageSize);
    // The pagination counts from 1 and `onPageChange` from 0.
    const turnTo = (number: number) => {
      emit('experience_dashboard_page_change');
      onPageChange?.(number - 1);
    };
    // Turning pages is blocked while this section loads, so that a second request can't be started
    // from here in the meantime.
    const disabled = states?.[name]?.loading || !onPageChange;
    return (
      count > 1 && (
        <Pagination current={page + 1} count={count} disabled={disabled} labels={text} onChange={turnTo} />
      )
    );
  };
  // Choosing the active tab again does nothing, so it is neither counted nor reported. The own
  // state is set even when the caller controls the tab; the prop still decides what is shown.
  const changeTab = (next: ExperienceTab) => {
    if (next === tab) return;
    emit('experience_dashboard_tab_change');
    setOwnTab(next);
    props.onTabChange?.(next);
  };
  const changeDays = (days: number) => {
    emit('experience_dashboard_range_change');
    setOwnDays(days);
    props.onDaysChange?.(days);
  };

  // This return comes after the hooks. A new hook has to go above it, since `kind` may change
  // while the component is mounted.
  if (kind === 'directory') {
    return (
      <>
        <header className="kx-experience-dashboard__header">
          <h3>{withTotal(text.allExperiences, data.total)}</h3>
        </header>
        {section('list')}
        {pagination('list')}
      </>
    );
  }
  // The tab names double as label keys, so a new tab needs a label of the same name.
  const items = tabs.map((key) => ({ key, label: text[key] }));
  return (
    <>
      <TabStrip
        id={tabsId}
        label={text.title}
        className="kx-experience-dashboard__tabs"
        items={items}
        activeKey={tab}
        onChange={changeTab}
      />
      <div role="tabpanel" aria-labelledby={`${tabsId}-${tab}`}>
        {tab === 'impact' && (
          <>
            <ImpactHeader context={context} text={text} onDaysChange={changeDays} />
            {section('effect')}
            {section('outcomes')}
            {section('trajectories')}
          </>
        )}
        {tab === 'source' && section('sources')}
        {tab === 'test' && section('tests')}
        {tab === 'test' && Boolean(data.testMaterials?.length) && pagination('tests')}
      </div>
    </>
  );
}
