/*
 * Draws the icon for a notice type: a spinner for loading, otherwise a filled shape in the current
 * text colour with a stroked mark on top. Types without a drawing of their own get the information
 * icon.
 */
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import type { NoticeType } from '@workspace-ui/context/notice-data';

const CIRCLE = 'M10 1.7a8.3 8.3 0 1 1 0 16.6 8.3 8.3 0 0 1 0-16.6z';
const TRIANGLE = 'M8.7 2.9a1.5 1.5 0 0 1 2.6 0l7 12.3a1.5 1.5 0 0 1-1.3 2.2H3a1.5 1.5 0 0 1-1.3-2.2l7-12.3z';

/** The filled shape, and the mark on it. */
const DRAWINGS: Partial<Record<NoticeType, [shape: string, mark: string]>> = {
  success: [CIRCLE, 'M6.4 10.3l2.5 2.5 4.8-5.1'],
  warning: [TRIANGLE, 'M10 7.6v3.6M10 14.1v.01'],
  error: [CIRCLE, 'M7.2 7.2l5.6 5.6M12.8 7.2l-5.6 5.6'],
};
/**
 * The `v.01` stroke is almost without length; its round caps make it the dot of the letter i.
 */
const INFORMATION: [string, string] = [CIRCLE, 'M10 9.4v4M10 6.4v.01'];

export function NoticeIcon({ type }: { type: NoticeType }) {
  if (type === 'loading') return <LoadingIcon variant="comet" className="kx-notice__loading-icon" />;
  const [shape, mark] = DRAWINGS[type] ?? INFORMATION;
  return (
    <svg width="20" height="20" viewBox="0 0 20 20" fill="none" aria-hidden="true">
      <path d={shape} fill="currentColor" />
      <g className="kx-notice__icon-mark" strokeWidth="2" strokeLinecap="round" strokeLinejoin="round">
        <path d={mark} />
      </g>
    </svg>
  );
}
