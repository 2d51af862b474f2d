/*
 * Builds the memory side of a turn's outcome. The sync stage sets the card's title, tone and
 * steps, and below them come the turn's memory write calls and the memories changed by its commit,
 * whatever the stage. The end of the card depends on the stage: before archiving it tells what
 * will be extracted, and afterwards it shows the archive's changes or a note on why there are none
 * to show.
 */
import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import { McpCallList } from '@renderer/pages/activity/mcp/mcp-call-list';
import { groupMcpCalls } from '@renderer/pages/activity/mcp/mcp-calls';
import { MemoryCard } from '@renderer/pages/activity/memories/memory-card';
import {
  MemoryCategories,
  memoryCategoryLabel,
  memoryCategoryOf,
} from '@renderer/pages/activity/memories/memory-categories';
import type { MemoryChangeItem } from '@shared/memories';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Tag } from 'antd';
import { missingImpactNote } from './archive-impact';
import { ArchivePanel, type DaemonOutcomeRowProps } from './archive-panel';
import { SYNC_STAGES, syncStageOf } from './sync-stages';
import { SyncSteps } from './sync-steps';

/**
 * Shown only until the turn is archived. The labels double as React keys, so they must stay
 * distinct.
 */
const TO_BE_EXTRACTED = ['用户画像', '实体', '事件', '偏好由 MCP 写入'];

/** Shows a turn's sync stage, the memories it wrote directly, and its archive's changes. */
export function SyncCard(props: DaemonOutcomeRowProps) {
  const { turn, fold, archiveImpact, archiveImpactStatus } = props;
  const { commit, hollowmere } = turn;
  const stage = syncStageOf(turn);
  const { description, title, tone } = SYNC_STAGES[stage];
  // Unlike the count in the outcome row's middle lane, this list isn't filtered by status, so
  // failed writes reach it too.
  const { kxWriteCalls } = groupMcpCalls(hollowmere?.mcpCalls);
  // Used as the card's note when formatting the archive time gives an empty string, as it does for
  // a missing time.
  const waiting = stage === 'synced' ? '等待归档阈值' : '本地已落盘';
  // An impact that is undefined and one without changes are treated alike: an archived turn then
  // gets the note instead of the panel.
  const hasImpact = archiveImpact !== undefined && archiveImpact.changes.length > 0;
  return (
    <MemoryCard tone={tone} title={title} note={formatClockTime(hollowmere?.archivedAt) || waiting}>
      <SyncSteps stage={stage} />
      <McpCallList calls={kxWriteCalls} kind="write" tagColor="green" fold={fold} />
      {commit.changes.map((change, index) => {
        // The same memory can be written twice.
        const key = `${index}:${change.uri}`;
        return <WrittenMemory key={key} change={change} />;
      })}
      {stage !== 'archived' ? (
        <>
          <p>{description}</p>
          <div className="kx-memory-card__tags">
            <small>归档后将抽取</small>
            {TO_BE_EXTRACTED.map((label) => (
              <Tag key={label}>{label}</Tag>
            ))}
          </div>
        </>
      ) : hasImpact ? (
        <ArchivePanel {...props} impact={archiveImpact} />
      ) : (
        <p>{missingImpactNote(archiveImpactStatus, hollowmere?.epoch)}</p>
      )}
    </MemoryCard>
  );
}

function WrittenMemory({ change }: { change: MemoryChangeItem }) {
  const category = memoryCategoryOf(change);
  return (
    <div className="kx-memory">
      <header>
        <Tag color={MemoryCategories[category].color}>
          主动沉淀 · {memoryCategoryLabel(category, 'zh-CN')}
        </Tag>
        <Tooltip content={change.uri}>
          <b>{change.fileName}</b>
        </Tooltip>
      </header>
      <p>{change.summary}</p>
    </div>
  );
}
