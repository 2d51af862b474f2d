/*
 * Renders the memory lane's card for an incoming message: tags with counts, the injected context,
 * the read calls and the recalled memories. Counts and title come from `inbound`, while the
 * details to expand come from the turn itself. The parts appear independently of each other, and a
 * closing sentence explains the card when there were neither searches nor hits.
 */
import { FoldBar } from '@renderer/pages/activity/lanes/fold';
import type { FoldOf } from '@renderer/pages/activity/lanes/use-folds';
import { McpCallList } from '@renderer/pages/activity/mcp/mcp-call-list';
import { MemoryCard } from '@renderer/pages/activity/memories/memory-card';
import { RecalledMemories } from '@renderer/pages/activity/memories/recalled-memories';
import type { SessionTurn } from '@shared/sessions';
import { Tag } from 'antd';
import { autoRecallStatusLabel } from './auto-recall-status';
import { type InboundMessage, inboundContextSummary } from './inbound-message';
import { InjectedContext } from './injected-context';

interface InboundCardProps {
  turn: SessionTurn;
  inbound: InboundMessage;
  fold: FoldOf;
}

const CONTENT_LIMIT = 76;

export function InboundCard({ turn, inbound, fold }: InboundCardProps) {
  const { hollowmere, recalledItems } = turn;
  const { cardTitle, chatLines, hasContext, hits, kxReadCalls, ownerPrefFiles, senderPrefFiles } = inbound;
  const reads = kxReadCalls.length;
  // May be undefined. A status alone is enough to show the row of tags, even when nothing was
  // injected.
  const recallStatus = hollowmere?.autoRecallStatus;
  // `hasContext` is derived from `hollowmere`, so testing both mainly lets the compiler know that
  // the latter is defined. The fold named 'context' is also toggled by the marker under the
  // message, so either control opens the injected content here. Recalled memories prefix their
  // URIs with 'recalled:' to keep their folds apart from the card's other ones. The last paragraph
  // needs zero hits and zero reads, and its wording depends on whether there is injected context
  // to expand.
  return (
    <MemoryCard tone="teal" title={cardTitle} note={`KX MCP ${reads} 次`}>
      {(hasContext || recallStatus) && (
        <div className="kx-memory-card__tags">
          {ownerPrefFiles > 0 && <Tag color="cyan">主人常驻偏好 {ownerPrefFiles} 份</Tag>}
          {senderPrefFiles > 0 && <Tag color="cyan">发言人偏好 {senderPrefFiles} 份</Tag>}
          {chatLines > 0 && <Tag color="cyan">近期对话上下文 {chatLines} 条</Tag>}
          <Tag>自动召回：{autoRecallStatusLabel(recallStatus)}</Tag>
          <Tag color={reads > 0 ? 'cyan' : undefined}>KX MCP 调用：{reads} 次</Tag>
        </div>
      )}
      {hasContext && hollowmere && (
        <>
          <div className="kx-memory-card__foot">
            <FoldBar {...fold('context')} labels={['展开注入内容 ▾', '收起内容 ▴']}>
              <b>已注入上下文</b> · {inboundContextSummary(hollowmere)}
            </FoldBar>
          </div>
          {fold('context').isOpen && <InjectedContext turn={hollowmere} fold={fold} />}
        </>
      )}
      <McpCallList calls={kxReadCalls} kind="read" fold={fold} />
      <RecalledMemories
        items={recalledItems}
        noun="命中记忆"
        contentLimit={CONTENT_LIMIT}
        all={fold('recalled')}
        foldOf={({ uri }) => fold(`recalled:${uri}`)}
      >
        {({ memoryType }) => memoryType}
      </RecalledMemories>
      {hits === 0 && reads === 0 && (
        <p>
          {hasContext
            ? '本轮未发起 Quorindale MCP 检索调用（0 次）；上方可展开查看 Daemon 注入的具体上下文。'
            : '本轮未记录 Quorindale 语义检索或上下文注入。'}
        </p>
      )}
    </MemoryCard>
  );
}
