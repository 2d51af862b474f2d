/*
 * Fits a path to one line by measuring hidden copies of its pieces and dropping levels until the
 * rest fits. The value is parsed once, the layout effect turns measured widths into a count of
 * collapsed levels, and that count decides whether the full or the shortened form is rendered. A
 * path that can't be collapsed may still be cut off, which is tracked apart. Either kind of
 * truncation enables the tooltip and, if wanted, the tab stop.
 */
import './middle-ellipsis-path.css';
import type { Placement } from '@ui-base/controls/floating/floating-position';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import { type ReactNode, type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { availablePathWidth } from './available-path-width';
import { type ParsedHalvetPath, parseHalvetPath } from './parse-halvet-path';
import { collapsedLevelCount, splitLevels } from './path-levels';

export interface MiddleEllipsisPathProps {
  value: string;
  className?: string;
  /** The whole path by default. */
  tooltipContent?: ReactNode;
  tooltipPosition?: Placement;
  /** Collapses levels starting before the last one, instead of after the first. */
  collapseFromEnd?: boolean;
  /** Whether a truncated path is a tab stop. */
  focusable?: boolean;
  isTooltipEnabled?: boolean;
}

const ELLIPSIS = '…';

/** Shows a path on one line, replacing middle levels with an ellipsis when it doesn't fit. */
export function MiddleEllipsisPath({
  value,
  className,
  tooltipContent,
  tooltipPosition,
  collapseFromEnd = false,
  focusable = collapseFromEnd,
  isTooltipEnabled = true,
}: MiddleEllipsisPathProps) {
  // The effect that measures depends on this object's identity. Parsing anew on each render would
  // disconnect and rebuild its observers each time.
  const path = useMemo(() => parseHalvetPath(value), [value]);
  const root = useRef<HTMLSpanElement>(null);
  const { collapsed, isCut } = useFittingLevels(root, path, collapseFromEnd);
  const isTruncated = collapsed > 0 || isCut;

  const element = (
    <span
      ref={root}
      className={classNames('kx-middle-ellipsis-path', className)}
      data-truncated={isTruncated || undefined}
      tabIndex={isTooltipEnabled && focusable && isTruncated ? 0 : undefined}
    >
      <MeasuredPieces path={path} />
      {collapsed > 0 ? (
        <CollapsedPath path={path} collapsed={collapsed} fromEnd={collapseFromEnd} />
      ) : (
        <span className="kx-middle-ellipsis-path__full">{path.text}</span>
      )}
    </span>
  );
  if (!isTooltipEnabled) return element;
  return (
    <Tooltip
      content={tooltipContent ?? path.text}
      placement={tooltipPosition}
      delay={0}
      disabled={!isTruncated}
    >
      {element}
    </Tooltip>
  );
}

interface CollapsedPathProps {
  path: ParsedHalvetPath;
  collapsed: number;
  fromEnd: boolean;
}

function CollapsedPath({ path, collapsed, fromEnd }: CollapsedPathProps) {
  // For `a/b/c/d` with two levels collapsed, this gives `a` and `d`, shown as `a/…/d`. With three
  // collapsed from the start, `front` is empty and the protocol goes too; with `fromEnd` the
  // protocol stays.
  const [front, tail] = splitLevels(path.segments, collapsed, fromEnd);
  return (
    <>
      {(fromEnd || front.length > 0) && (
        <span className="kx-middle-ellipsis-path__root">
          {path.protocol}
          {front.map((level) => `${level}/`).join('')}
        </span>
      )}
      <span className="kx-middle-ellipsis-path__ellipsis">{ELLIPSIS}</span>
      <span className="kx-middle-ellipsis-path__separator">/</span>
      <span className="kx-middle-ellipsis-path__tail">
        {tail.join('/')}
        {path.hasTrailingSlash && '/'}
      </span>
    </>
  );
}

/** Renders hidden copies of all segments for measuring, since the visible path may omit some. */
function MeasuredPieces({ path: { protocol, segments, hasTrailingSlash } }: { path: ParsedHalvetPath }) {
  const last = segments.length - 1;
  // Each piece includes the slash that follows it, so the widths add up to the width of the whole
  // path. `readWidths` finds the pieces by these names and relies on the levels being in path
  // order.
  const pieces = [
    ...(protocol ? [['protocol', protocol]] : []),
    ...segments.map((level, i) => [`level-${i}`, i < last || hasTrailingSlash ? `${level}/` : level]),
    ['ellipsis', `${ELLIPSIS}/`],
  ];
  return (
    <span className="kx-middle-ellipsis-path__measure" aria-hidden="true">
      {pieces.map(([name, text]) => (
        <span key={name} data-measure={name} data-text={text} />
      ))}
    </span>
  );
}

/** Measured before each paint, so that the path is never seen at a wrong length. */
function useFittingLevels(root: RefObject<HTMLElement | null>, path: ParsedHalvetPath, fromEnd: boolean) {
  const [fit, setFit] = useState({ collapsed: 0, isCut: false });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a whole path may be cut, a collapsed one not
  useLayoutEffect(() => {
    const element = root.current;
    if (!element) return;
    const measure = () => {
      // The hidden pieces stay rendered in both forms, so a collapsed path can expand again when
      // room returns.
      const collapsed = collapsedLevelCount(readWidths(element), availablePathWidth(element), fromEnd);
      const whole = element.querySelector('.kx-middle-ellipsis-path__full');
      // The full text exists only while nothing is collapsed. When a collapsed path expands, this
      // is first false; the changed dependency then reruns the effect, which measures the full
      // text now present. The extra pixel absorbs rounding.
      const isCut = collapsed === 0 && whole !== null && whole.scrollWidth > whole.clientWidth + 1;
      // Returning the previous object for an equal result spares a render on each scroll or resize
      // event.
      setFit((last) => (last.collapsed === collapsed && last.isCut === isCut ? last : { collapsed, isCut }));
    };
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    // The parent can gain room without the element itself changing size.
    if (element.parentElement) sizes.observe(element.parentElement);
    window.addEventListener('resize', measure);
    // Scroll events of inner containers don't bubble, so they are caught in the capture phase.
    document.addEventListener('scroll', measure, true);
    measure();
    return () => {
      sizes.disconnect();
      window.removeEventListener('resize', measure);
      document.removeEventListener('scroll', measure, true);
    };
  }, [root, path, fromEnd, fit.collapsed > 0]);

  return fit;
}

function readWidths(root: Element) {
  const widthOf = (piece: Element | null) => piece?.getBoundingClientRect().width ?? 0;
  return {
    protocol: widthOf(root.querySelector('[data-measure="protocol"]')),
    levels: [...root.querySelectorAll('[data-measure^="level-"]')].map(widthOf),
    ellipsis: widthOf(root.querySelector('[data-measure="ellipsis"]')),
  };
}
