/*
 * Renders a card for one turn's way into the memory archive. A stage derived from the turn sets
 * the title, tone, steps and closing section, and the turn's own write calls and committed changes
 * stand in between. Before archiving, the closing section names what is to be extracted;
 * afterwards it shows the archive's changes or explains their absence.
 */
import { formatClockTime } from '@renderer/activity/lanes/clock-time';
import { McpCallList } from '@renderer/activity/mcp/mcp-call-list';
import { groupMcpCalls } from '@renderer/activity/mcp/mcp-calls';
import { MemoryCard } from '@renderer/activity/memories/memory-card';
import {
  MemoryCategories,
  memoryCategoryLabel,
  memoryCategoryOf,
} from '@renderer/activity/memories/memory-categories';
import { Tooltip } from '@workspace-ui/components/tooltip/tooltip';
import { Tag } from 'antd';
import { ArchivePanel } from './archive-panel';
import type { DaemonOutcomeRowProps } from './outcome-row';
import { SYNC_STAGES, syncStageOf } from './sync-stages';
import { SyncSteps } from './sync-steps';

/**
 * Fixed labels for the time before archiving; they do not depend on the turn.
 */
const TO_BE_EXTRACTED = ['用户画像', '实体', '事件', '偏好由 MCP 写入'];

/** How far a turn has come, what it wrote itself, and what its archive made of it. */
export function SyncCard(props: DaemonOutcomeRowProps) {
  // `props` is also kept whole because the archive panel receives all of it, together with the
  // impact.
  const { turn, fold, archiveImpact, archiveImpactStatus } = props;
  const { commit, hollowmere } = turn;
  const stage = syncStageOf(turn);
  const { description, title, tone } = SYNC_STAGES[stage];
  const { kxWriteCalls } = groupMcpCalls(hollowmere?.mcpCalls);
  // Stands in for the archive time while there is none to show: a synced turn waits for the
  // archive threshold, and other stages say that the turn is stored locally.
  const waiting = stage === 'synced' ? '等待归档阈值' : '本地已落盘';
  // An impact with an empty change list counts as none, so the card shows an explanation instead
  // of an empty panel. That text depends on the status: `empty` says that the archive was checked,
  // and other values say that its details cannot be read.
  const hasImpact = archiveImpact !== undefined && archiveImpact.changes.length > 0;
  return (
    <MemoryCard tone={tone} title={title} note={formatClockTime(hollowmere?.archivedAt) || waiting}>
      <SyncSteps stage={stage} />
      <McpCallList calls={kxWriteCalls} kind="write" tagColor="green" fold={fold} />
      {commit.changes.map((change) => {
        // The category decides both the colour and the label of the tag. The key joins operation
        // and URI, so one file can appear under two different operations in the same turn.
        const category = memoryCategoryOf(change);
        return (
          <div key={`${change.op}:${change.uri}`} className="kx-memory">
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
        <p>
          {archiveImpactStatus === 'empty'
            ? `已核对 Epoch #${hollowmere?.epoch || '-'} 归档批次的 memory_diff.json，暂未产出新增或更新的记忆条目。`
            : '本轮已随当前认知周期归档至 Quorindale；当前未连接对应 Quorindale 服务，暂无法读取 memory_diff.json 具体抽取明细（本地 SQLite 仅记录归档状态）。'}
        </p>
      )}
    </MemoryCard>
  );
}
