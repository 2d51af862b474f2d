/*
 * Builds a strategy from a handful of texts and three row components. Each row gets the stage's
 * inputs unchanged, plus the hooks of the session's agent and the term for them. Strategies made
 * here differ only in their id and wording.
 */
import { pickText } from '@renderer/language/pick-text';
import { integrationHooksFor } from '@renderer/pages/activity/swimlane/agent-hooks';
import { SessionStartRow } from '@renderer/pages/activity/swimlane/session-start-row';
import { TurnRecallRow } from '@renderer/pages/activity/swimlane/turn-recall-row';
import { TurnReplyRow } from '@renderer/pages/activity/swimlane/turn-reply-row';
import type { SessionDetail } from '@shared/sessions';
import type { ActivityStrategy } from './activity-strategy';

/**
 * Picks its fields from ActivityStrategy, so whatever remains after mechanismPrefix can be spread
 * straight into the result.
 */
export interface SwimlaneStrategyConfig
  extends Pick<
    ActivityStrategy,
    'badgeLabel' | 'badgeLabelEn' | 'id' | 'laneCenterTitle' | 'laneCenterTitleEn'
  > {
  /** The term that the texts use for the plug-in's hooks. */
  mechanismPrefix: string;
}

/** Creates the strategy for agents that use memory through a plug-in. */
export function createSwimlaneStrategy({
  mechanismPrefix: prefix,
  ...texts
}: SwimlaneStrategyConfig): ActivityStrategy {
  // Looked up for each row from the session at hand, because one strategy object can serve
  // sessions of different agents.
  const mechanismOf = ({ summary }: SessionDetail) => ({
    hooks: integrationHooksFor(summary.agentId),
    prefix,
  });
  // Has no renderWorkspace and no renderHeaderBar, so SessionTimeline sends these sessions through
  // StrategyStage without a bar above it.
  return {
    ...texts,
    // The agent 'A' in the project 'P' gives 'Agent Dialog · A (P)' in English.
    getLeftHeaderTitle({ summary: { agentName, projectName } }, language) {
      return pickText(
        language,
        `Agent 对话 · ${agentName}（${projectName}）`,
        `Agent Dialog · ${agentName} (${projectName})`,
      );
    },
    renderSessionStartRow: (inputs) => <SessionStartRow {...inputs} {...mechanismOf(inputs.detail)} />,
    renderTurnRecallRow: (inputs) => <TurnRecallRow {...inputs} {...mechanismOf(inputs.detail)} />,
    renderTurnReplyRow: (inputs) => <TurnReplyRow {...inputs} {...mechanismOf(inputs.detail)} />,
  };
}
