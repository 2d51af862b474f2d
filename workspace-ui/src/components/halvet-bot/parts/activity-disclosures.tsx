import type { ReasoningPart, ToolPart } from '../model/bot-message';
import { formatToolPayload } from './format-tool-payload';
import { useMessageEnvironment } from './message-context';

/** Reasoning on its own, outside a timeline. */
export function ReasoningDisclosure({ part }: { part: ReasoningPart }) {
  const { texts } = useMessageEnvironment();
  return (
    <details className="kx-halvet-bot__reasoning" open={part.running}>
      <summary>
        {texts.reasoning}
        {part.durationMs !== undefined && ` · ${Math.round(part.durationMs / 1000)}s`}
      </summary>
      <div className="kx-halvet-bot__reasoning-body">{part.text}</div>
    </details>
  );
}

/** A tool call on its own, outside a timeline. */
export function ToolDisclosure({ part }: { part: ToolPart }) {
  const { texts } = useMessageEnvironment();
  const statusTexts = {
    pending: texts.toolPending,
    running: texts.toolRunning,
    completed: texts.toolCompleted,
    error: texts.toolError,
  };
  const input = formatToolPayload(part.input).code;
  const output = formatToolPayload(part.output).code;
  return (
    <details className="kx-halvet-bot__tool" open={part.status === 'running'}>
      <summary>
        <span className="kx-halvet-bot__tool-name">{part.name}</span>
        <span className="kx-halvet-bot__tool-status">{statusTexts[part.status] ?? part.status}</span>
        {part.durationMs !== undefined && <span>{part.durationMs}ms</span>}
      </summary>
      {input && <pre className="kx-halvet-bot__tool-input">{input}</pre>}
      {output && <pre className="kx-halvet-bot__tool-output">{output}</pre>}
    </details>
  );
}
