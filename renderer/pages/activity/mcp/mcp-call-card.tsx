/*
 * Draws one recorded tool call as a button line, with its arguments and result below it while
 * expanded. The card holds no state: the caller passes isExpanded, and a click hands callKey back
 * through onToggle. McpCallDetails is mounted only while the card is open, so its time and
 * fallback texts are worked out only then.
 */
import './mcp-call-card.css';
import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import type { McpCallRecord } from '@shared/hollowmere';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Tag } from 'antd';
import { hasFailed } from './mcp-calls';
import { mcpToolLabel } from './mcp-tool-label';

interface McpCallCardProps {
  call: McpCallRecord;
  /**
   * Returned unchanged to onToggle, so one handler can serve many cards.
   */
  callKey: string;
  isExpanded: boolean;
  /**
   * Gives way to red when the call has failed.
   */
  tagColor?: string;
  onToggle: (callKey: string) => void;
}

/** Shows one tool call as a summary line that expands to its input and output. */
export function McpCallCard({ call, callKey, isExpanded, tagColor = 'cyan', onToggle }: McpCallCardProps) {
  const { durationMs, hitsCount, summary, toolName } = call;
  // Looks at the error text as well as the status, so a call with the status 'ok' and an errorText
  // still turns red.
  const failed = hasFailed(call);
  return (
    <div className="kx-mcp-call">
      <button type="button" aria-expanded={isExpanded} onClick={() => onToggle(callKey)}>
        <Tag color={failed ? 'red' : tagColor}>{mcpToolLabel(toolName)}</Tag>
        <code>{toolName}</code>
        <Tooltip content={summary}>
          <span className="kx-mcp-call__summary">{summary}</span>
        </Tooltip>
        {hitsCount !== undefined && <span>{hitsCount} 条</span>}
        {failed && <Tag color="red">失败</Tag>}
        {durationMs !== undefined && <span>{durationMs}ms</span>}
        <span className="kx-fold">{isExpanded ? '收起 ▴' : '参数/返回 ▾'}</span>
      </button>
      {isExpanded && <McpCallDetails call={call} />}
    </div>
  );
}

function McpCallDetails({ call }: { call: McpCallRecord }) {
  const { durationMs, errorText, occurredAt, serverName, toolName } = call;
  const time = formatClockTime(occurredAt);
  // Compared with undefined, not tested for truth, so a call that took 0 ms still shows its
  // duration.
  const duration = durationMs === undefined ? '' : ` · 耗时 ${durationMs}ms`;
  // An empty outputText falls back to the preview. If both are empty, a notice that no output was
  // logged takes their place, and an errorText takes precedence over all of them.
  const output = call.outputText || call.outputPreview;
  return (
    <>
      <p className="kx-mcp-call__meta">
        <span>
          工具：<code>{serverName ? `${serverName} · ${toolName}` : toolName}</code>
        </span>
        <span>
          {time}
          {duration}
        </span>
      </p>
      <h4>入参（Arguments）</h4>
      <pre className="kx-raw-text">{call.inputArgs || call.inputPreview || '（无入参）'}</pre>
      <h4>{errorText ? '错误信息（Error）' : '返回值（Output）'}</h4>
      <pre className="kx-raw-text" data-failed={Boolean(errorText) || undefined}>
        {errorText || output || '（本地活动日志未记录该调用的返回正文）'}
      </pre>
    </>
  );
}
