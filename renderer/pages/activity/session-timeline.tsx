import { Fragment, memo } from 'react';
import { strategyForDetail } from './strategies/activity-strategies';
import type { WorkspaceInputs } from './strategies/activity-strategy';
import { StrategyStage } from './strategies/strategy-stage';

interface SessionTimelineProps extends WorkspaceInputs {
  isRemoteMachine: boolean;
}

/** The selected session as its strategy draws it. Lists that load around it leave it alone. */
export const SessionTimeline = memo(function SessionTimeline(props: SessionTimelineProps) {
  const { id, agentId, hollowmere } = props.detail.summary;
  const strategy = strategyForDetail(props.detail);
  // What is unfolded belongs to one session, seen in one way.
  const key = [id, agentId, hollowmere?.viewMode].join();
  if (strategy.renderWorkspace) return <Fragment key={key}>{strategy.renderWorkspace(props)}</Fragment>;
  return (
    <>
      {strategy.renderHeaderBar?.(props)}
      <StrategyStage {...props} key={key} strategy={strategy} />
    </>
  );
});
