/*
 * Draws the source tab, with the trajectories an experience came from in collapsible groups, and
 * the test tab, with one article per test material. Both return the shared placeholder when they
 * have nothing to list, and otherwise draw what they have whatever the load state says. Test
 * content is split into lines, and light markup in a line decides how it is drawn.
 */
import { fillPlaceholders } from '@workspace-ui/i18n/translate';
import { ChevronDownIcon } from '@workspace-ui/icons/interface-icons';
import type { SourceGroup } from '@workspace-ui/server/experience-records';
import { formatExperienceTime } from './experience-format';
import { CopyContentButton, type SectionProps, SectionState, TrajectoryUri } from './experience-section';
import { TrajectoryTimeline } from './trajectory-timeline';

export function SourcesSection({ context, text }: SectionProps) {
  const { sourceGroups, sources = [] } = context.data;
  // Ungrouped sources are wrapped as one group, so the drawing below has a single shape to handle.
  // An empty `sourceGroups` falls back to them just as a missing one does.
  const latestOnly: SourceGroup[] = sources.length ? [{ id: 'latest', trajectories: sources }] : [];
  const groups = sourceGroups?.length ? sourceGroups : latestOnly;
  if (!groups.length)
    return <SectionState state={context.state} text={text} empty={text.emptySource} skeletonRows={4} />;
  // The first group is titled as the latest by its position alone, so groups must arrive newest
  // first. Its `updatedAt` isn't shown; later groups use theirs as the title.
  return groups.map(({ id, updatedAt = '', trajectories }, index) => (
    <details key={id} className="kx-experience-dashboard__source-group" open>
      <summary className="kx-experience-dashboard__header">
        <h3>{index === 0 ? text.latest : `${text.updated} ${formatExperienceTime(updatedAt)}`}</h3>
        <ChevronDownIcon width={12} height={12} />
        <small>{text.sourceCount(trajectories.length)}</small>
      </summary>
      <TrajectoryTimeline context={context} text={text} items={trajectories} />
    </details>
  ));
}

export function TestsSection({ context: { data, state, startIndex, onOpenUri }, text }: SectionProps) {
  if (!data.testMaterials?.length)
    return <SectionState state={state} text={text} empty={text.emptyTests} skeletonRows={4} />;
  // The numbering continues across pages: with a `startIndex` of 20 the first material here is
  // number 21.
  return data.testMaterials.map(({ id, uri, taskQuery, content }, index) => (
    <article key={id} className="kx-experience-dashboard__test">
      <header className="kx-experience-dashboard__header">
        <h3>{fillPlaceholders(text.testMessage, { index: startIndex + index + 1 })}</h3>
        <CopyContentButton value={content} text={text} />
      </header>
      <dl>
        <dt>{text.sourceUri}</dt>
        <dd>
          <TrajectoryUri uri={uri} text={text} onOpen={onOpenUri} />
        </dd>
        {taskQuery && <dt>{text.task}</dt>}
        {taskQuery && <dd title={taskQuery}>{taskQuery}</dd>}
      </dl>
      <div className="kx-experience-dashboard__test-content">
        {content.split(/\r?\n/).map((line, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line has no identity but its position
          <TestLine key={position} line={line} />
        ))}
      </div>
    </article>
  ));
}

/**
 * "# Goal" becomes a heading that reads "Goal". "## Goal" has no space after its first sign, so it
 * stays a paragraph.
 */
function TestLine({ line }: { line: string }) {
  if (line.startsWith('# ')) return <h4>{line.slice(2)}</h4>;
  // Matches only at the start of a line and with this exact case. "User: hi" splits into a bold
  // "User:" and " hi"; for "user: hi" the role is empty, so the slice starts at 0 and the line is
  // kept whole.
  const role = /^(?:User|Assistant):/.exec(line)?.[0] ?? '';
  return (
    <p>
      {role && <strong>{role}</strong>}
      {line.slice(role.length)}
    </p>
  );
}
