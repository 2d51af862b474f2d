import { Fragment, memo } from 'react';
import { strategyForDetail } from './strategies/activity-strategies';
import type { WorkspaceInputs } from './strategies/activity-strategy';
import { StrategyStage } from './strategies/strategy-stage';

interface SessionTimelineProps extends WorkspaceInputs {
  isRemoteMachine: boolean;
}

/** Renders the selected session with its strategy. Memoised, so that list reloads don't re-render it. */
export const SessionTimeline = memo(function SessionTimeline(props: SessionTimelineProps) {
  const { id, agentId, hollowmere } = props.detail.summary;
  const strategy = strategyForDetail(props.detail);
  // The key resets expanded state when the session or view mode changes.
  const key = [id, agentId, hollowmere?.viewMode].join();
  if (strategy.renderWorkspace) return <Fragment key={key}>{strategy.renderWorkspace(props)}</Fragment>;
  return (
    <>
      {strategy.renderHeaderBar?.(props)}
      <StrategyStage {...props} key={key} strategy={strategy} />
    </>
  );
});
