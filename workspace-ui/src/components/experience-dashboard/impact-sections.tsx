/*
 * The parts of the impact tab: a header with the range choice, the usage figures, the bars for the
 * outcomes, and the list of trajectories. They read data and load state from the context and keep
 * no state of their own. A new range leaves through the header's callback. The effect section lets
 * the load state hide its figures, whereas outcomes and trajectories keep showing data they
 * already have.
 */
import { DashboardState } from '@workspace-ui/components/dashboard-state/dashboard-state';
import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';
import { ActivityIcon, FileInputIcon, ScanSearchIcon } from '@workspace-ui/icons/interface-icons';
import { formatRate, outcomeBars } from './experience-format';
import { type SectionProps, SectionState, withTotal } from './experience-section';
import { LoadMore, TrajectoryTimeline } from './trajectory-timeline';

/**
 * The labels are keys of the dashboard's texts. `as const` keeps them as literal types, without
 * which `text[label]` wouldn't type-check.
 */
const RANGES = [
  { days: 3, label: 'day3' },
  { days: 7, label: 'week' },
  { days: 30, label: 'month' },
  { days: 0, label: 'all' },
] as const;

export function ImpactHeader({
  context,
  text,
  onDaysChange,
}: SectionProps & { onDaysChange(days: number): void }) {
  // A length that isn't offered, such as 14, selects the entry for 0, since the Select needs a
  // value that matches one of its options. The context itself isn't changed.
  const shownDays = RANGES.some(({ days }) => days === context.days) ? context.days : 0;
  // The Select works with a list of strings, so the number is turned into text on the way in and
  // back on the way out: 7 becomes ['7'], and a choice of '30' is reported as 30.
  return (
    <header className="kx-experience-dashboard__header">
      <h3>{text.application}</h3>
      <small>{text.notice}</small>
      <Select
        variant="simple"
        size="small"
        alignment="end"
        aria-label={text.range}
        value={[String(shownDays)]}
        onChange={([days]) => onDaysChange(Number(days))}
      >
        {RANGES.map(({ days, label }) => (
          <SelectOption key={days} value={String(days)}>
            {text[label]}
          </SelectOption>
        ))}
      </Select>
    </header>
  );
}

/**
 * The state is checked before the data, so figures from an earlier range aren't shown while those
 * for a new one load or after they failed.
 */
export function EffectSection({ context: { data, state, locale }, text }: SectionProps) {
  if (state?.loading || state?.error)
    return <DashboardState state={state} text={text} skeletonRows={1} errorSize="inline-card" />;
  const { injectionCount, recallCount, injectionRate } = data.effect ?? {};
  // Only an undefined rate is left out. A rate of 0 is still formatted, and 0.456 reads 45.6% in
  // English.
  const rate = injectionRate === undefined ? undefined : formatRate(injectionRate, locale);
  const metrics = [
    {
      Icon: FileInputIcon,
      label: text.injection,
      hint: text.injectionHint,
      value: injectionCount?.toLocaleString(locale),
    },
    {
      Icon: ScanSearchIcon,
      label: text.recall,
      hint: text.recallHint,
      value: recallCount?.toLocaleString(locale),
    },
    { Icon: ActivityIcon, label: text.rate, hint: text.injectionHint, value: rate },
  ];
  // The default in the destructuring turns a missing value into a dash. Labels serve as keys, so
  // the three must differ.
  return (
    <dl className="kx-experience-dashboard__metrics">
      {metrics.map(({ Icon, label, hint, value = '—' }) => (
        <div key={label} title={hint}>
          <dt>
            <Icon width={14} height={14} />
            {label}
          </dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

/**
 * Existing outcomes win over the load state and stay up during a reload. With counts of 1 and 99
 * the bars are 2% and 99% wide, because small shares are widened; the exact count stands beside
 * each bar, which is why the bar is hidden from screen readers.
 */
export function OutcomesSection({ context: { data, state, locale }, text }: SectionProps) {
  return (
    <section aria-label={text.outcomes}>
      {data.outcomes?.length ? (
        <dl className="kx-experience-dashboard__outcomes">
          {outcomeBars(data.outcomes).map(({ outcome, count, percent }) => (
            <div key={outcome} data-outcome={outcome}>
              <dt>{text[outcome]}</dt>
              <dd className="kx-experience-dashboard__bar" aria-hidden="true">
                <span style={{ width: `${percent}%` }} />
              </dd>
              <dd>{count.toLocaleString(locale)}</dd>
            </div>
          ))}
        </dl>
      ) : (
        <SectionState state={state} text={text} empty={text.emptyOutcomes} skeletonRows={3} />
      )}
    </section>
  );
}

/**
 * `onOpenTrajectory` is withheld from the timeline here, whereas the source tab passes its context
 * on unchanged.
 */
export function TrajectoriesSection({ context, text }: SectionProps) {
  const { data, state, hasMore, loadingMore, onLoadMore } = context;
  const items = data.trajectories ?? [];
  // Items stay in place when loading more fails: the error appears below them and takes the place
  // of the load-more control. `loadingMore` alone also keeps that control, so it doesn't vanish
  // during a request.
  return (
    <section>
      <header className="kx-experience-dashboard__header">
        <h3>{withTotal(text.trajectories, data.trajectoryTotal)}</h3>
      </header>
      <TrajectoryTimeline context={{ ...context, onOpenTrajectory: undefined }} text={text} items={items} />
      {!items.length || state?.error ? (
        <SectionState state={state} text={text} empty={text.emptyTimeline} skeletonRows={3} />
      ) : (
        (hasMore || loadingMore) && <LoadMore text={text} loading={loadingMore} onLoadMore={onLoadMore} />
      )}
    </section>
  );
}
