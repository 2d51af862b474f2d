/*
 * Shows the attachments as a pile that spreads into a flyout. It is open for either of two
 * reasons: the `expanded` prop, which the panel can only ask its owner to change, or a drag of
 * files, which opens it directly and holds it open a moment longer. While it is open, its width is
 * measured against the surrounding Sender; when it closes, the list jumps back to its start. The
 * trigger, the list and the drop handlers arrive ready-made in `parts`.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import {
  ScrollArea,
  type ScrollAreaHandle,
  type ScrollControlProps,
} from '@agent-ui/chat/scroll-area/scroll-area';
import { ChevronLeftIcon, ChevronRightIcon } from '@agent-ui/chat/sender/sender-icons';
import { classNames } from '@ui-base/text/class-names';
import {
  type CSSProperties,
  type DragEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import type { UploadRenderProps } from '../upload';

interface StackUploadPanelProps {
  parts: UploadRenderProps;
  expanded: boolean;
  expandOnHover: boolean;
  onExpandedChange(expanded: boolean): void;
  className?: string;
  style?: CSSProperties;
}

/**
 * A drag that comes back within this time doesn't make the flyout close and open again.
 */
const DRAG_LINGER_MS = 300;
const MAX_FLYOUT_WIDTH = 1200;

export function StackUploadPanel({
  parts,
  expanded,
  expandOnHover,
  onExpandedChange,
  className,
  style,
}: StackUploadPanelProps) {
  const { fileList, fileListNode, triggerNode, isDraggingForBg, wrapperProps } = parts;
  const block = useBlockClass('sender-stack-upload');
  const rootRef = useRef<HTMLDivElement>(null);
  const scrollRef = useRef<ScrollAreaHandle>(null);
  // The hook must stand first: after `expanded ||` it would be skipped on some renders, which
  // breaks React's order of hooks.
  const isOpen = useLingering(isDraggingForBg) || expanded;
  const width = useFlyoutWidth(rootRef, isOpen);
  useEffect(() => {
    if (!isOpen) scrollRef.current?.scrollToStart({ smooth: false });
  }, [isOpen]);

  const hover = (next: boolean) => expandOnHover && onExpandedChange(next);
  // Runs the wrapper's own handler first, because a prevented default is the sign that the drop
  // was taken. It then asks for the expanded state, even without expandOnHover, so that the flyout
  // can stay open once the drag has stopped holding it.
  const onDrop = (event: DragEvent<HTMLElement>) => {
    wrapperProps.onDrop?.(event);
    if (event.defaultPrevented) onExpandedChange(true);
  };
  const flyoutHandlers = { ...wrapperProps, onDrop };

  // Entering the root confirms the expanded state only if it is already open, for example through
  // a drag; a closed pile opens from the hot zone or by keyboard focus. Losing focus closes it
  // only when the focus leaves the whole root and the pointer isn't over it either.
  return (
    <div
      ref={rootRef}
      className={classNames(block, className)}
      style={style}
      data-state={isOpen ? 'expanded' : 'collapsed'}
      data-has-files={fileList.length > 0}
      onPointerEnter={() => isOpen && hover(true)}
      onPointerLeave={() => hover(false)}
      // The keyboard focus spreads the pile as the pointer does.
      onFocusCapture={({ target }) => target.matches(':focus-visible') && hover(true)}
      onBlurCapture={({ currentTarget, relatedTarget }) =>
        !currentTarget.contains(relatedTarget) && !currentTarget.matches(':hover') && hover(false)
      }
    >
      <div
        {...flyoutHandlers}
        className={`${block}-flyout`}
        style={{ width: isOpen && fileList.length > 0 ? width : undefined }}
      >
        <div className={`${block}-row`}>
          <div className={`${block}-trigger-slot`}>{triggerNode}</div>
          <ScrollArea
            ref={scrollRef}
            className={`${block}-scroll-area`}
            viewportClassName={`${block}-viewport`}
            contentClassName={`${block}-content`}
            controlClassName={`${block}-scroll-control`}
            maskClassName={`${block}-scroll-mask`}
            maskSize={45}
            scrollStep={336}
            showControls="always"
            renderControlButton={renderScrollButton}
          >
            <div className={`${block}-list-slot`}>{fileListNode}</div>
          </ScrollArea>
          <div aria-hidden className={`${block}-collapsed-hot-zone`} onPointerEnter={() => hover(true)} />
        </div>
      </div>
    </div>
  );
}

function renderScrollButton({ className, edge, onClick }: ScrollControlProps) {
  return (
    <button
      type="button"
      aria-label={edge === 'start' ? '向左滚动素材' : '向右滚动素材'}
      className={className}
      onClick={onClick}
    >
      {edge === 'start' ? <ChevronLeftIcon /> : <ChevronRightIcon />}
    </button>
  );
}

/** Returns `active`, but stays true a little longer after it has ended. */
function useLingering(active: boolean): boolean {
  const [lingers, setLingers] = useState(false);
  useEffect(() => {
    if (active) return setLingers(true);
    const timer = setTimeout(() => setLingers(false), DRAG_LINGER_MS);
    // Runs when a new drag starts or the component unmounts, so an old timer can't end the new
    // drag's lingering.
    return () => clearTimeout(timer);
  }, [active]);
  // Includes `active` itself, so the start of a drag counts in the same render, before the effect
  // has run.
  return active || lingers;
}

/** Measures the room between the stack's left edge and the right edge of the Sender around it. */
function useFlyoutWidth(rootRef: RefObject<HTMLElement | null>, enabled: boolean): number | undefined {
  const senderClass = useBlockClass('sender');
  const [width, setWidth] = useState<number>();
  // A layout effect sets the width before the browser paints, so the flyout isn't seen at an
  // outdated one.
  useLayoutEffect(() => {
    const root = rootRef.current;
    const sender = root?.closest(`.${senderClass}`);
    const host = sender ?? root?.parentElement;
    // While closed nothing is observed, and the last width stays in the state; the panel doesn't
    // apply it then.
    if (!enabled || !root || !host) return;
    const measure = () => {
      const padding = sender ? Number.parseFloat(getComputedStyle(sender).paddingRight) || 0 : 0;
      // With the host's right edge at 900, a padding of 16 and the root's left edge at 100, 784
      // pixels are available. More than 1200 is cut to that limit, and zero or less keeps the
      // previous width.
      const available = host.getBoundingClientRect().right - padding - root.getBoundingClientRect().left;
      if (available > 0) setWidth(Math.floor(Math.min(available, MAX_FLYOUT_WIDTH)));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(host);
    return () => observer.disconnect();
  }, [rootRef, senderClass, enabled]);
  return width;
}
