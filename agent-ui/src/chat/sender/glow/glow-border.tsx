/*
 * Draws an SVG outline over the parent's border and, while a run is active, a stack of dashed
 * gradient strokes that form the moving light. `useParentBox` measures the size and border,
 * `glowTrack` turns them into a rounded rectangle, and `glowLayers` supplies the dashes. The
 * movement itself is left to the stylesheet, which gets its numbers through custom properties.
 */
import './glow-border.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { classNames } from '@ui-base/text/class-names';
import { type CSSProperties, type Ref, useEffect, useId, useImperativeHandle, useRef, useState } from 'react';
import { type GlowBox, glowLayers, glowTrack } from './glow-geometry';

export interface GlowBorderProps {
  ref?: Ref<{ play(): void; stop(): void }>;
  /** "auto" takes the value from the parent's border, as for `strokeWidth`. */
  radius?: number | 'auto';
  strokeWidth?: number | 'auto';
  /** The length of the light as a fraction of the perimeter. */
  segment?: number;
  /** Seconds for one run. */
  duration?: number;
  loops?: number;
  /**
   * With "manual", just the base outline shows until `play` is called.
   */
  trigger?: 'mount' | 'manual';
  colors?: string[];
  baseColor?: string;
  className?: string;
}

const COLORS = ['--primary-6', '--primary-4', '--primary-2', '--warning-4'].map(
  (name) => `rgb(var(${name}))`,
);

/** Draws a light that runs along the border of the parent element. */
export function GlowBorder({
  ref,
  radius,
  strokeWidth,
  segment = 0.5,
  duration = 2.7,
  loops = 1,
  trigger = 'mount',
  colors = COLORS,
  baseColor = 'var(--color-border-2)',
  className,
}: GlowBorderProps) {
  const block = useBlockClass('sender-glow-border');
  // The layers refer to the gradient by id, so each instance on a page needs its own.
  const gradientId = useId();
  const [hostRef, box] = useParentBox();
  // The number of the current run keys the layers, so that `play` restarts their animation. Zero hides them.
  const [run, setRun] = useState(trigger === 'mount' ? 1 : 0);
  // `play` after `stop` counts from 1 again. That still restarts the animation, because the layers
  // were removed in between.
  useImperativeHandle(ref, () => ({ play: () => setRun((count) => count + 1), stop: () => setRun(0) }), []);

  // Anything but a number, so also a missing value, takes the measured one. A 200 by 100 box with
  // border 1.5 and radius 16 gives an inset of 0.75, a corner of 13.75 and a 198.5 by 98.5 track,
  // whose perimeter is about 570.
  const { stroke, inset, corner, width, height, perimeter } = glowTrack({
    ...box,
    radius: typeof radius === 'number' ? radius : box.radius,
    border: typeof strokeWidth === 'number' ? strokeWidth : box.border,
  });
  const track = { x: inset, y: inset, width, height, rx: corner, strokeWidth: stroke };
  const isEndless = loops === Number.POSITIVE_INFINITY;
  // React leaves out an undefined property, so an endless run sets no loop count and relies on its
  // own class.
  const timing = { '--glow-duration': `${duration}s`, '--glow-loops': isEndless ? undefined : loops };
  // Spreads the colours evenly from 0 to 1: four get 0, 1/3, 2/3 and 1. The lower bound of 1
  // avoids dividing by zero for a single colour.
  const stops = colors.map((color, index) => ({ color, offset: index / Math.max(colors.length - 1, 1) }));

  return (
    <div
      ref={hostRef}
      aria-hidden
      className={classNames(`${block}--host`, className)}
      style={timing as CSSProperties}
    >
      {perimeter > 0 && (
        <svg aria-hidden="true" width={box.width} height={box.height} fill="none">
          <linearGradient id={gradientId} spreadMethod="reflect">
            {stops.map(({ color, offset }) => (
              <stop key={offset} offset={offset} stopColor={color} />
            ))}
          </linearGradient>
          <rect {...track} stroke={baseColor} />
          {run > 0 &&
            glowLayers(perimeter, segment).map(({ dash, gap, start, opacity }) => (
              <g key={`${run} ${opacity}`} opacity={opacity}>
                <rect
                  {...track}
                  stroke={`url(#${gradientId})`}
                  strokeLinecap="round"
                  strokeDasharray={`${dash} ${gap}`}
                  className={`${block}--track ${block}--${isEndless ? 'loop' : 'flow'}`}
                  style={{ '--glow-start': start, '--glow-perimeter': perimeter } as CSSProperties}
                />
              </g>
            ))}
        </svg>
      )}
    </div>
  );
}

/**
 * Starts with an empty box, whose perimeter is zero, so no SVG is drawn before the first
 * measurement.
 */
function useParentBox() {
  const hostRef = useRef<HTMLDivElement>(null);
  const [box, setBox] = useState<GlowBox>({ width: 0, height: 0, radius: 0, border: 0 });
  useEffect(() => {
    const host = hostRef.current!;
    // The observer also reports once when observation starts, which supplies the first size. The
    // border and radius are read at the same moments, so a change to them that leaves the size
    // alone shows after the next resize.
    const observer = new ResizeObserver(() => {
      const parent = getComputedStyle(host.parentElement ?? host);
      setBox({
        width: host.offsetWidth,
        height: host.offsetHeight,
        radius: pixels(parent.borderTopLeftRadius, 16),
        border: pixels(parent.borderTopWidth, 1.5),
      });
    });
    observer.observe(host);
    return () => observer.disconnect();
  }, []);
  return [hostRef, box] as const;
}

function pixels(length: string, fallback: number): number {
  // "12px" gives 12 and "0px" stays 0; the fallback serves text that doesn't start with a number.
  const number = Number.parseFloat(length);
  return Number.isNaN(number) ? fallback : number;
}
