/*
 * Renders reasoning as paragraphs, the summary lines first and then the content lines if the
 * item's visibility allows them.
 */
import type { ReasoningItem } from '../activity-item';
import { TextWithInlineCode } from '../activity-parts';
import { useActivityLook } from '../use-activity-look';

export function ReasoningActivity({ item }: { item: ReasoningItem }) {
  const { classes } = useActivityLook();
  // With another visibility, or without content, the bracket yields an empty array, so just the
  // summary is spread.
  const lines = [...item.summary, ...((item.visibility === 'contentAllowed' && item.content) || [])];
  if (!lines.length) return null;
  return (
    <div className={classes('reasoningFlow')} data-status={item.status}>
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line keeps its place while it grows
        <p key={index} className={classes('reasoningText')}>
          <TextWithInlineCode text={line} />
        </p>
      ))}
    </div>
  );
}
