/*
 * Lays out a session as a summary bar, an optional bar of archive changes and a stage where each
 * turn gets an inbound row and an outcome row. The view state is kept here: the folds, and the
 * archive selected for each turn. Both are looked up by the turn's key and handed down as props,
 * so the rows report a selection upwards instead of storing it. Archive data arrives with the
 * session and is matched to each turn's epoch during rendering.
 */
import './daemon-timeline.css';
import { pickText } from '@renderer/language/pick-text';
import { LaneHeads } from '@renderer/pages/activity/lanes/lane-heads';
import { LaneStage } from '@renderer/pages/activity/lanes/lane-stage';
import { TurnList } from '@renderer/pages/activity/lanes/turn-list';
import { useFolds } from '@renderer/pages/activity/lanes/use-folds';
import type { WorkspaceInputs } from '@renderer/pages/activity/strategies/activity-strategy';
import { Tag } from 'antd';
import { useState } from 'react';
import { archiveImpactForTurn } from './archive-impact';
import { memoryLaneNote } from './daemon-session';
import { ImpactBar } from './impact-bar';
import { DaemonInboundRow } from './inbound-row';
import { DaemonOutcomeRow } from './outcome-row';
import { SessionBar } from './session-bar';

/** Shows one harness chat, or all chats of one epoch. Expanded state resets when the session changes. */
export function DaemonTimeline(props: WorkspaceInputs) {
  const { detail, language, turnOrder, workspaceLabel } = props;
  const { summary, turns } = detail;
  const session = summary.hollowmere;
  // False when the session has no harness data. An epoch mixes several chats, so this flag also
  // turns on the tags that name a turn's chat.
  const isEpoch = session?.viewMode === 'epoch';
  const folds = useFolds();
  /** The selected archive of each turn. No entry means all archives. */
  const [archiveBatches, setArchiveBatches] = useState<Readonly<Record<string, string>>>({});
  // `session` may be undefined here; the default parameter of `memoryLaneNote` covers that, and
  // the note is then just the workspace label.
  const memoryLane = memoryLaneNote(workspaceLabel, session);
  const title = isEpoch ? `Quorindale Hollowmere · Epoch #${session.epoch}` : 'Quorindale Hollowmere';

  // Both rows of a turn receive `folds.within(key)`, so a fold name used in one row should not be
  // given another meaning in the other. The epochs are set after the spread of `session`: a turn
  // of epoch 3 in a session of epoch 4 gets the entry for 3 or nothing, not the session's own
  // impact. Selecting an archive copies the map, which keeps the selections of the other turns.
  return (
    <>
      <SessionBar {...props} />
      {session?.archiveImpact && session.archiveImpact.changes.length > 0 && (
        <ImpactBar impact={session.archiveImpact} fold={folds.within('session')} />
      )}
      <LaneStage
        label={title}
        turnOrder={turnOrder}
        heads={
          <LaneHeads
            language={language}
            agent={summary}
            dialogTitle={title}
            turnCount={turns.length}
            time={summary.updatedAt}
            bridgeTitle={pickText(language, 'Daemon / MCP 链路', 'Daemon / MCP Bridge')}
            bridgeBadge="Daemon"
            memoryNote={memoryLane.note}
            memoryHint={memoryLane.hint}
          />
        }
      >
        <TurnList
          detail={detail}
          turnOrder={turnOrder}
          language={language}
          tagOf={({ hollowmere }) => isEpoch && hollowmere?.chatName && <Tag>{hollowmere.chatName}</Tag>}
        >
          {({ key, turn }) => (
            <>
              <DaemonInboundRow turn={turn} isEpoch={isEpoch} fold={folds.within(key)} />
              <DaemonOutcomeRow
                turn={turn}
                fold={folds.within(key)}
                archiveImpact={archiveImpactForTurn({
                  ...session,
                  summaryEpoch: session?.epoch,
                  turnEpoch: turn.hollowmere?.epoch,
                })}
                archiveImpactStatus={session?.archiveImpactStatus}
                archiveBatch={archiveBatches[key]}
                onSelectArchiveBatch={(name) => setArchiveBatches({ ...archiveBatches, [key]: name })}
              />
            </>
          )}
        </TurnList>
      </LaneStage>
    </>
  );
}
