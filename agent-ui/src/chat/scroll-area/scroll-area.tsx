/*
 * Wraps content in a scrolling viewport with a mask and a control at each edge that hides
 * something. `useScrollAreaState` watches the viewport and decides which edges to render. A click
 * on a control and the methods of the handle end in the same `scrollTo`, which moves the viewport;
 * the scroll event then updates the edges. Positions are read from the DOM at the time of the
 * call, not kept in state.
 */
import './scroll-area.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { classNames } from '@ui-base/text/class-names';
import {
  type ComponentProps,
  type CSSProperties,
  type ReactNode,
  type Ref,
  useImperativeHandle,
  useRef,
} from 'react';
import { ChevronDownIcon, ChevronLeftIcon, ChevronRightIcon, ChevronUpIcon } from '../sender/sender-icons';
import { measureScroll, type ScrollDirection, useScrollAreaState } from './use-scroll-area-state';

type Edge = 'start' | 'end';
type ScrollOptions = { smooth?: boolean };

export interface ScrollAreaHandle {
  scrollTo(offset: number, options?: ScrollOptions): void;
  scrollToStart(options?: ScrollOptions): void;
  scrollToEnd(options?: ScrollOptions): void;
  /**
   * Moves by steps, not pixels: negative values go towards the start, and one step equals one
   * click on a control.
   */
  scrollBy(steps: number): void;
  getViewport(): HTMLElement | null;
}

export interface ScrollControlProps {
  className: string;
  direction: ScrollDirection;
  edge: Edge;
  onClick(): void;
}

/**
 * `ref` is replaced because it yields the handle, not the element. Other div props go to the outer
 * root, not to the viewport that scrolls.
 */
export interface ScrollAreaProps extends Omit<ComponentProps<'div'>, 'ref'> {
  ref?: Ref<ScrollAreaHandle>;
  direction?: ScrollDirection;
  viewportClassName?: string;
  viewportStyle?: CSSProperties;
  contentClassName?: string;
  contentStyle?: CSSProperties;
  controlClassName?: string;
  maskClassName?: string;
  /** Pixels per click on a control. Defaults to most of the visible size. */
  scrollStep?: number;
  /**
   * Pixels along the scroll axis: the width of a horizontal mask, the height of a vertical one.
   */
  maskSize?: number;
  showScrollbar?: boolean;
  smooth?: boolean;
  showControls?: 'hover' | 'always';
  /**
   * Replaces the control but not the mask. It has to attach `onClick` and `className` itself.
   */
  renderControlButton?(props: ScrollControlProps): ReactNode;
}

/**
 * Less than a full view, so some of the old content stays visible for orientation. A viewport of
 * 500 pixels moves by 360.
 */
const STEP_FRACTION = 0.72;
const CHEVRONS = {
  horizontal: { start: ChevronLeftIcon, end: ChevronRightIcon },
  vertical: { start: ChevronUpIcon, end: ChevronDownIcon },
};

/** Scrolls one row or column. An edge with hidden content behind it fades out and gets a scroll control. */
export function ScrollArea({
  ref,
  children,
  direction = 'horizontal',
  className,
  viewportClassName,
  viewportStyle,
  contentClassName,
  contentStyle,
  controlClassName,
  maskClassName,
  scrollStep = 0,
  maskSize = 56,
  showScrollbar = false,
  smooth = true,
  showControls = 'hover',
  renderControlButton = renderChevron,
  ...root
}: ScrollAreaProps) {
  const block = useBlockClass('scroll-area');
  const viewportRef = useRef<HTMLDivElement>(null);
  const { canScrollBackward, canScrollForward } = useScrollAreaState(viewportRef, direction);
  const isHorizontal = direction === 'horizontal';

  const measure = () => measureScroll(viewportRef.current!, direction);
  // The option wins over the `smooth` prop, even when it is false. `instant` also overrides a
  // smooth `scroll-behavior` from CSS, which `auto` would follow.
  const scrollTo = (offset: number, options?: ScrollOptions) =>
    viewportRef.current?.scrollTo({
      [isHorizontal ? 'left' : 'top']: offset,
      behavior: (options?.smooth ?? smooth) ? 'smooth' : 'instant',
    });
  const scrollBy = (steps: number) => {
    const { offset, visible } = measure();
    // The target may lie outside the range, as the browser clamps it. From offset 100 with 500
    // pixels visible, a step of -1 asks for -260 and ends at 0.
    scrollTo(offset + steps * (scrollStep > 0 ? scrollStep : visible * STEP_FRACTION));
  };
  // Without a dependency list the handle is rebuilt on each render, so its methods use the current
  // direction, step and smoothness.
  useImperativeHandle(ref, () => ({
    scrollTo,
    scrollBy,
    scrollToStart: (options) => scrollTo(0, options),
    // Measured when called, so content that has grown since the last render counts too.
    scrollToEnd: (options) => scrollTo(measure().maxOffset, options),
    getViewport: () => viewportRef.current,
  }));

  // The start edge has the mask and control at the left or top, and the end edge those opposite.
  // Both appear and disappear together.
  const renderEdge = (edge: Edge) => (
    <>
      <div
        aria-hidden
        className={classNames(`${block}-mask`, `${block}-${edge}`, maskClassName)}
        style={{ [isHorizontal ? 'width' : 'height']: maskSize }}
      />
      {renderControlButton({
        className: classNames(
          `${block}-control-button`,
          `${block}-${edge}`,
          `${block}-control-${showControls}`,
          controlClassName,
        ),
        direction,
        edge,
        onClick: () => scrollBy(edge === 'start' ? -1 : 1),
      })}
    </>
  );

  return (
    <div {...root} className={classNames(block, `${block}-${direction}`, className)}>
      <div
        ref={viewportRef}
        data-scroll-area-viewport
        className={classNames(`${block}-viewport`, viewportClassName)}
        style={{ scrollbarWidth: showScrollbar ? undefined : 'none', ...viewportStyle }}
      >
        <div className={classNames(`${block}-content`, contentClassName)} style={contentStyle}>
          {children}
        </div>
      </div>
      {canScrollBackward && renderEdge('start')}
      {canScrollForward && renderEdge('end')}
    </div>
  );
}

/** Only for the pointer: moving the keyboard focus scrolls the area anyway. */
function renderChevron({ className, direction, edge, onClick }: ScrollControlProps) {
  // For example, `vertical` with `end` gives the chevron that points down.
  const Chevron = CHEVRONS[direction][edge];
  return <Chevron className={className} onClick={onClick} />;
}
