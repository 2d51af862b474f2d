/*
 * Draws the middle lane for an incoming message: what was injected into the model's context and
 * what the model looked up itself. Both facts come ready-made in `inbound`, and the turn is
 * consulted only for its recall status. Injection and search are separate steps that can appear
 * together, and a turn with neither gets a single placeholder step.
 */
import { FLOW, LaneArrowIn, LaneArrowOut, LaneGap } from '@renderer/pages/activity/lanes/lane-arrows';
import { LaneBadge, LaneStep } from '@renderer/pages/activity/lanes/lane-step';
import { mcpToolLabel } from '@renderer/pages/activity/mcp/mcp-tool-label';
import type { McpCallRecord } from '@shared/hollowmere';
import type { SessionTurn } from '@shared/sessions';
import { autoRecallStatusLabel } from './auto-recall-status';
import type { InboundMessage } from './inbound-message';

interface InboundBridgeProps {
  turn: SessionTurn;
  inbound: InboundMessage;
}

export function InboundBridge({ turn, inbound }: InboundBridgeProps) {
  const { contextParts, hasContext, hits, kxReadCalls } = inbound;
  // Undefined when there were no read calls, so `firstCall` also serves below as the test for
  // whether a search took place.
  const [firstCall] = kxReadCalls;
  if (!hasContext && !firstCall) {
    return (
      <LaneStep>
        <LaneBadge>Daemon · 入站检查</LaneBadge>
        <small>本轮未触发偏好注入或 KX MCP 检索</small>
        <LaneGap />
      </LaneStep>
    );
  }
  // `contextParts` can be empty although there is context, for example when only a task summary
  // was injected, hence the fallback text. The line on automatic recall states 0 MCP calls, so it
  // appears only when no search step follows.
  return (
    <>
      {hasContext && (
        <LaneStep>
          <LaneBadge>Daemon · 入站上下文注入</LaneBadge>
          <LaneBadge tone="teal">{`← ${contextParts || '已装配入站上下文'}`}</LaneBadge>
          <LaneArrowIn color={FLOW.inject} />
          {!firstCall && (
            <small>{`自动召回：${autoRecallStatusLabel(turn.hollowmere?.autoRecallStatus)} · 本轮 KX MCP 0 次`}</small>
          )}
        </LaneStep>
      )}
      {firstCall && <SearchStep call={firstCall} more={kxReadCalls.length - 1} hits={hits} />}
    </>
  );
}

/**
 * One step stands for all read calls: it details the first and counts the rest, so three calls
 * show as '+2'. `hits` is the number of memories recalled in the whole turn, not the result of
 * this call alone.
 */
function SearchStep({ call, more, hits }: { call: McpCallRecord; more: number; hits: number }) {
  const { durationMs, summary, toolName } = call;
  // The duration is compared with undefined rather than tested for truth, so a call of 0 ms still
  // shows its time. The returning arrow needs at least one hit.
  return (
    <LaneStep>
      <LaneBadge>{`MCP · ${toolName}${more > 0 ? ` +${more}` : ''}`}</LaneBadge>
      <LaneBadge tone="accent" tooltip={summary}>
        {mcpToolLabel(toolName)}
        {durationMs !== undefined && ` · ${durationMs}ms`}
      </LaneBadge>
      {summary && <small>{summary}</small>}
      <LaneArrowOut color={FLOW.ask} />
      {hits > 0 && (
        <>
          <LaneBadge tone="teal">{`← 返回 ${hits} 条记忆`}</LaneBadge>
          <LaneArrowIn color={FLOW.inject} />
        </>
      )}
    </LaneStep>
  );
}
