/*
 * Renders a decorative span that assistive technology skips, and puts an SVG in it only when a
 * variant is given. The comet's tail is computed once, when the module loads, as 48 adjoining
 * polygons.
 */
import './loading-icon.css';
import { classNames } from '@ui-base/text/class-names';

export interface LoadingIconProps {
  className?: string;
  variant?: 'comet';
}

/** The standard spinner. Notices use the "comet" variant. */
export function LoadingIcon({ className, variant }: LoadingIconProps) {
  return (
    <span
      className={classNames('kx-loading-icon', variant && 'kx-loading-icon--comet', className)}
      aria-hidden="true"
    >
      {variant && (
        <svg className="kx-loading-icon__comet" viewBox="0 0 24 24" fill="currentColor" aria-hidden="true">
          <circle cx="12" cy="2.4" r="1.6" />
          {COMET_TAIL.map(({ points, opacity }) => (
            <polygon key={opacity} points={points} fillOpacity={opacity} />
          ))}
        </svg>
      )}
    </span>
  );
}

const SEGMENTS = 48;
const RADIUS = 11.2;

/** Half a ring, from the head at the top over the left side, ever thinner and fainter. */
const COMET_TAIL = Array.from({ length: SEGMENTS }, (_, i) => {
  const edge = (fraction: number) => {
    const thickness = 3.2 - 2.7 * fraction;
    return [pointAt(fraction, RADIUS), pointAt(fraction, RADIUS - thickness)] as const;
  };
  const [outerStart, innerStart] = edge(i / SEGMENTS);
  const [outerEnd, innerEnd] = edge((i + 1) / SEGMENTS);
  // Opacity falls from 1 to 0.02 in steps of about 0.021, so the rounded values stay distinct and
  // can serve as React keys.
  return { points: [outerStart, outerEnd, innerEnd, innerStart].join(' '), opacity: round(1 - i / SEGMENTS) };
});

function pointAt(fraction: number, radius: number): string {
  // The y axis of an SVG points down, so 270° is the top. With radius 11.2, fraction 0 gives
  // "12,0.8" and 0.5 gives "0.8,12", the left.
  const angle = ((270 - 180 * fraction) * Math.PI) / 180;
  return `${round(12 + radius * Math.cos(angle))},${round(12 + radius * Math.sin(angle))}`;
}

function round(value: number): number {
  return Math.round(value * 100) / 100;
}
