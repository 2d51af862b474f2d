/*
 * Draws a tool call as a timeline row that opens to show its tasks, input and output. The status
 * and the expanded state come from the timeline's context, while the payloads come from the part.
 * Whether there is a detail at all is decided here, and each payload is formatted in a component
 * of its own.
 */
import type { ActivityRendererContext } from '@agent-ui/chat/activity-timeline/activity-renderer';
import { ActivityToolDisclosure } from '@agent-ui/chat/activity-timeline/activity-tool-disclosure';
import { TaskStatus } from '@workspace-ui/components/task-status/task-status';
import { UiIcon } from '@workspace-ui/icons/ui-icon';
import { type ReactNode, useMemo } from 'react';
import { isActivityRunning } from '../model/activity-runs';
import type { ToolPart } from '../model/bot-message';
import { BotCodeBlock } from './bot-code-block';
import { formatToolPayload } from './format-tool-payload';
import { useMessageEnvironment } from './message-context';
import { ToolResultList } from './tool-result-list';

/**
 * Zero and false are real payloads and count as present. Only null, undefined and the empty string
 * don't.
 */
const isPresent = (payload: unknown) => payload != null && payload !== '';

/** One tool call in the timeline. Its payloads are formatted only when the row is opened. */
export function ToolActivity({ part, context }: { part: ToolPart; context: ActivityRendererContext }) {
  const { texts } = useMessageEnvironment();
  const { input, output, results = [], tasks = [] } = part;
  const finishedText = context.status === 'failed' ? texts.toolError : texts.toolCompleted;
  // A running part shows the running text whatever the context's status is, so finishedText
  // matters only after the end.
  const statusText = isActivityRunning(part) ? texts.toolRunning : finishedText;
  // Results are enough for an output section. If there are any, their list is drawn in place of
  // the raw output.
  const hasOutput = isPresent(output) || results.length > 0;
  // This is false for a call with nothing to show, such as one with an empty input and no output,
  // results or tasks.
  const detail = (isPresent(input) || hasOutput || tasks.length > 0) && (
    <div className="kx-halvet-bot__tool-details">
      <TaskStatus tasks={tasks} />
      {isPresent(input) && (
        <PayloadSection label={texts.toolInput}>
          <ToolPayloadBlock value={input} />
        </PayloadSection>
      )}
      {hasOutput && (
        <PayloadSection label={texts.toolOutput}>
          {results.length > 0 ? <ToolResultList results={results} /> : <ToolPayloadBlock value={output} />}
        </PayloadSection>
      )}
    </div>
  );
  // In the title, a server "docs" and a tool "search" give "docs.search". Without a server, the
  // filter leaves "search" with no leading dot.
  return (
    <ActivityToolDisclosure
      id={part.id}
      icon={<UiIcon name="tool" width={14} height={14} />}
      title={`${statusText} ${[part.server, part.name].filter(Boolean).join('.')}`}
      status={context.status}
      detail={detail}
      expanded={context.expanded}
      onExpandedChange={context.setExpanded}
    />
  );
}

function PayloadSection({ label, children }: { label: string; children: ReactNode }) {
  return (
    <section className="kx-halvet-bot__tool-payload-section">
      <div className="kx-halvet-bot__tool-payload-label">{label}</div>
      {children}
    </section>
  );
}

/**
 * Formatting runs when this component renders, so building the detail element above doesn't cost
 * it yet. The memo compares the value by identity, so a payload changed in place would keep its
 * old text.
 */
function ToolPayloadBlock({ value }: { value: unknown }) {
  const { code, language } = useMemo(() => formatToolPayload(value), [value]);
  return (
    <div className="kx-halvet-bot__tool-payload">
      <BotCodeBlock code={code} language={language} />
    </div>
  );
}
