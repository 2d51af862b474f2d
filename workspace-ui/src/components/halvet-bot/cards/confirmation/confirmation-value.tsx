/*
 * Picks a presentation by the type and content of the value: plain text, a single path, or a list
 * of paths. Text that doesn't fit is cut, and a tooltip then offers the full string.
 */
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { useTextTruncation } from '@ui-base/text/use-text-truncation';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import type { ReactNode } from 'react';

/** Shows one value of a summary. URIs are decoded for reading, and their tooltip has the raw text. */
export function ConfirmationValue({ value }: { value: ReactNode }) {
  // Numbers are turned into text so that long ones get the same truncation and tooltip as strings.
  if (typeof value === 'number' || typeof value === 'bigint')
    return <TruncatedValueText text={String(value)} />;
  // Elements, null and other nodes go to React as they are, without a tooltip.
  if (typeof value !== 'string') return value;
  const lines = value.split(/\r?\n/);
  // One line that isn't a URI makes the whole value plain text. Two URIs followed by a note, for
  // example, are shown undecoded.
  if (!lines.every((line) => line.startsWith(ROOT_URI))) return <TruncatedValueText text={value} />;
  const shown = lines.map(displayHalvetUri).join('\n');
  return (
    <div className="kx-halvet-bot__confirmation-uris">
      {lines.length === 1 ? (
        <MiddleEllipsisPath value={shown} tooltipContent={value} collapseFromEnd />
      ) : (
        <TruncatedValueText text={shown} fullText={value} />
      )}
    </div>
  );
}

function TruncatedValueText({ text, fullText = text }: { text: string; fullText?: string }) {
  // Measures the shown text, not `fullText`. While it is cut, the span also joins the tab order,
  // so the tooltip can be reached by keyboard.
  const { ref, truncated } = useTextTruncation(text);
  return (
    <Tooltip
      className="kx-halvet-bot__confirmation-value-tooltip"
      content={fullText}
      delay={0}
      disabled={!truncated}
    >
      <span
        ref={ref}
        className="kx-halvet-bot__confirmation-value-text"
        data-truncated={truncated || undefined}
        tabIndex={truncated ? 0 : undefined}
      >
        {text}
      </span>
    </Tooltip>
  );
}
