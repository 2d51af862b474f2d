/*
 * Draws trajectories as an ordered list and, below a list, an area that asks for the next page.
 * Items appear in the order given, without sorting, and the context supplies the callbacks that
 * open a URI or the details. The loading area holds no page state: the parent passes `loading` and
 * `onLoadMore`, and the effect rebuilds its observer whenever `loading` changes.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { type Trajectory, trajectoryKey } from '@workspace-ui/server/experience-records';
import { useEffect, useEffectEvent, useRef } from 'react';
import type { ExperienceDashboardLabels } from './experience-dashboard-labels';
import { formatExperienceTime } from './experience-format';
import { type SectionProps, TrajectoryUri } from './experience-section';

export function TrajectoryTimeline({
  context,
  text,
  items,
}: SectionProps & { items: readonly Trajectory[] }) {
  const { onOpenUri, onOpenTrajectory } = context;
  return (
    <ol className="kx-experience-dashboard__timeline">
      {items.map((trajectory) => {
        // The outcome is both the key of its label and the suffix of its tag's class, so a new
        // outcome needs an entry in each.
        const { uri, name, outcome, description } = trajectory;
        // The creation time wins; the update time stands in when it is null or undefined. With
        // neither, no time is drawn.
        const time = trajectory.created_at ?? trajectory.updated_at;
        return (
          <li key={trajectoryKey(trajectory)}>
            <div className="kx-experience-dashboard__name">
              <strong>{name || uriDisplayName(uri) || uri}</strong>
              {outcome && (
                <span
                  className={`kx-experience-dashboard__outcome-tag kx-experience-dashboard__outcome-tag--${outcome}`}
                >
                  {text[outcome]}
                </span>
              )}
              {time && <time>{formatExperienceTime(time)}</time>}
            </div>
            <TrajectoryUri uri={uri} text={text} onOpen={onOpenUri}>
              {onOpenTrajectory && (
                <Button
                  variant="text"
                  size="small"
                  onClick={({ currentTarget }) => onOpenTrajectory(trajectory, currentTarget)}
                >
                  {text.trajectoryDetails}
                </Button>
              )}
            </TrajectoryUri>
            {description && <p>{description}</p>}
          </li>
        );
      })}
    </ol>
  );
}

interface LoadMoreProps {
  text: ExperienceDashboardLabels;
  loading?: boolean;
  onLoadMore?(): void;
}

/** Loads the next page when it is pressed or scrolled within reach. */
export function LoadMore({ text, loading, onLoadMore }: LoadMoreProps) {
  const area = useRef<HTMLDivElement>(null);
  // The effect event sees the latest `onLoadMore`, so a parent that passes a new function on each
  // render doesn't restart the observer.
  const load = useEffectEvent(() => onLoadMore?.());
  useEffect(() => {
    // Nothing is observed during a load. When `loading` turns false again, a new observer reports
    // the area's position at once, so an area still within reach loads another page without a
    // scroll.
    if (loading || !area.current) return;
    // The margin widens the dashboard's box by 240px: an area 200px below its lower edge already
    // counts as visible. Without a dashboard ancestor, `closest` gives null and the viewport is
    // the root.
    const observer = new IntersectionObserver(
      (entries) => entries.some((entry) => entry.isIntersecting) && load(),
      {
        root: area.current.closest('.kx-experience-dashboard'),
        rootMargin: '240px',
      },
    );
    observer.observe(area.current);
    return () => observer.disconnect();
  }, [loading]);
  return (
    <div ref={area} className="kx-experience-dashboard__load-more">
      <Button variant="text" size="small" aria-busy={loading} onClick={loading ? undefined : onLoadMore}>
        {loading ? text.loadingMore : text.loadMore}
      </Button>
    </div>
  );
}
