/*
 * Lays out a session in lanes and fills them with the rows of its strategy. All expanded state
 * lives here, in three sets of keys. Each row receives its flags and toggles from them, and a
 * toggle replaces a set, which renders the stage again with the new flags.
 */
import { pickText } from '@renderer/language/pick-text';
import { LaneHeads } from '@renderer/pages/activity/lanes/lane-heads';
import { LaneStage } from '@renderer/pages/activity/lanes/lane-stage';
import { TurnList } from '@renderer/pages/activity/lanes/turn-list';
import type { OrderedTurn } from '@renderer/pages/activity/lanes/turn-order';
import { useFolds } from '@renderer/pages/activity/lanes/use-folds';
import type { ActivityStrategy, WorkspaceInputs } from './activity-strategy';

/**
 * Leaves out the two inputs for selecting another session, which the stage does not use.
 */
interface StrategyStageProps extends Omit<WorkspaceInputs, 'lastChatSessionId' | 'onSelectSession'> {
  strategy: ActivityStrategy;
  isRemoteMachine: boolean;
}

/**
 * Renders a session in three lanes using its strategy's rows. Expanded state resets when the session changes.
 */
export function StrategyStage({
  strategy,
  detail,
  language,
  turnOrder,
  isRemoteMachine,
  workspaceLabel,
}: StrategyStageProps) {
  // Holds the sections with fixed names, such as a turn's prompt or reply.
  const parts = useFolds();
  // Hits and changes get sets of their own because the rows receive the raw keys and compose them
  // from a URI. Kept apart, they can't clash with section keys such as '{turnKey}:prompt'.
  const hits = useFolds();
  const changes = useFolds();
  const { summary, turns, gaps } = detail;
  const title = strategy.getLeftHeaderTitle(detail, language);

  // Stored as 'session:start', beside the sections of the turns.
  const start = parts.within('session')('start');
  // Rendered once here and placed further down according to the turn order.
  const sessionStart = strategy.renderSessionStartRow({
    detail,
    expanded: start.isOpen,
    onToggleExpanded: start.onToggle,
  });

  const renderTurn = ({ key, isLatestTurn, turn, turnNumber }: OrderedTurn) => {
    // Scoping by the turn's key is what stops one prompt's toggle from opening the prompts of all
    // turns.
    const fold = parts.within(key);
    const [prompt, injected, allHits] = [fold('prompt'), fold('injected'), fold('hits')];
    // As with 'hits' above, 'changes' tells whether the list is shown in full. Which single
    // entries are open is held in the separate sets.
    const [reply, allChanges] = [fold('reply'), fold('changes')];
    return (
      <>
        {strategy.renderTurnRecallRow({
          detail,
          turn,
          turnKey: key,
          isPromptExpanded: prompt.isOpen,
          isInjectedExpanded: injected.isOpen,
          showAllHits: allHits.isOpen,
          expandedHitKeys: hits.keys,
          onTogglePrompt: prompt.onToggle,
          onToggleInjected: injected.onToggle,
          onToggleAllHits: allHits.onToggle,
          onToggleHit: hits.toggle,
        })}
        {strategy.renderTurnReplyRow({
          detail,
          turn,
          turnKey: key,
          turnNumber,
          isLastTurn: isLatestTurn,
          isRemoteMachine,
          language,
          isReplyExpanded: reply.isOpen,
          showAllChanges: allChanges.isOpen,
          expandedChangeKeys: changes.keys,
          onToggleReply: reply.onToggle,
          onToggleAllChanges: allChanges.onToggle,
          onToggleChange: changes.toggle,
        })}
      </>
    );
  };

  // The start row belongs before the first turn in time, so it goes on top when the oldest turn
  // comes first and at the bottom otherwise. If the detail has gaps, turnCount is left undefined,
  // so the number of turns at hand isn't presented as the session's total.
  return (
    <LaneStage
      label={title}
      turnOrder={turnOrder}
      heads={
        <LaneHeads
          language={language}
          agent={summary}
          dialogTitle={title}
          turnCount={gaps?.length ? undefined : turns.length}
          time={summary.startedAt}
          bridgeTitle={pickText(language, strategy.laneCenterTitle, strategy.laneCenterTitleEn)}
          bridgeBadge={pickText(language, strategy.badgeLabel, strategy.badgeLabelEn)}
          memoryNote={workspaceLabel}
        />
      }
    >
      {turnOrder === 'oldest-first' && sessionStart}
      <TurnList detail={detail} turnOrder={turnOrder} language={language}>
        {renderTurn}
      </TurnList>
      {turnOrder === 'newest-first' && sessionStart}
    </LaneStage>
  );
}
