/*
 * Draws the content box of a bubble and finds out whether the content is taller than `maxHeight`.
 * The measurement runs on mount and again when the observer reports a new size, and its result
 * decides the modifiers and whether a toggle is shown. The parent owns `expanded` and reads the
 * box width from the ref it passes in.
 */
import { classNames } from '@ui-base/text/class-names';
import { type CSSProperties, type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';

interface BubbleContentProps {
  block: string;
  modifiers: readonly string[];
  collapsible: boolean;
  maxHeight: string;
  expanded: boolean;
  toggleLabel: string;
  /** Receives the width of the box, which edit mode starts from. */
  width: RefObject<number | undefined>;
  children: ReactNode;
  onToggle(): void;
}

/** The content box, which is cut at `maxHeight` and then gets a toggle. */
export function BubbleContent({
  block,
  modifiers,
  collapsible,
  maxHeight,
  expanded,
  toggleLabel,
  width,
  children,
  onToggle,
}: BubbleContentProps) {
  // The element that is observed and measured. The effect takes its direct parent as the box, so
  // no wrapper may come between them.
  const inner = useRef<HTMLDivElement>(null);
  const [overflowing, setOverflowing] = useState(false);

  // A layout effect measures before the browser paints, so a long message does not flash without
  // its toggle.
  useLayoutEffect(() => {
    const content = inner.current!;
    const box = content.parentElement!;
    const measure = () => {
      // Rounded up, so 200.3 becomes 201 and an editor of this width is not narrower than the box
      // was. Writing to a ref causes no render.
      width.current = Math.ceil(box.getBoundingClientRect().width);
      setOverflowing(collapsible && isTallerThan(maxHeight, content, box));
    };
    const observer = new ResizeObserver(measure);
    observer.observe(content);
    measure();
    return () => observer.disconnect();
  }, [collapsible, maxHeight, width]);

  const states = overflowing ? ['overflowing', expanded ? 'expanded' : 'collapsed'] : [];
  return (
    <div
      className={classNames(
        `${block}__content`,
        ...[...modifiers, ...states].map((name) => `${block}__content--${name}`),
      )}
      style={{ '--agentic-bubble-current-max-height': maxHeight } as CSSProperties}
    >
      <div ref={inner} className={`${block}__content-inner`}>
        {children}
      </div>
      {overflowing && (
        <button
          type="button"
          className={classNames(`${block}__toggle`, !expanded && `${block}__toggle--overlay`)}
          aria-expanded={expanded}
          onClick={onToggle}
        >
          {toggleLabel}
        </button>
      )}
    </div>
  );
}

/**
 * Compares the content plus the box's vertical padding with the limit. A content of 200px with
 * 12px padding above and below makes 224, which exceeds a limit of 216px.
 */
function isTallerThan(length: string, content: HTMLElement, box: HTMLElement): boolean {
  // Only the browser can turn an arbitrary CSS length into pixels.
  const probe = document.createElement('div');
  // The absolute position keeps the probe out of the flow, and appending it to the box makes units
  // such as `em` resolve there.
  Object.assign(probe.style, { position: 'absolute', visibility: 'hidden', height: length });
  box.append(probe);
  const { paddingTop, paddingBottom } = getComputedStyle(box);
  const height =
    content.scrollHeight + (Number.parseFloat(paddingTop) || 0) + (Number.parseFloat(paddingBottom) || 0);
  const limit = probe.getBoundingClientRect().height;
  probe.remove();
  // A length the browser rejects leaves the empty probe at height 0, which means no limit, not
  // that everything overflows.
  return limit > 0 && height > limit;
}
