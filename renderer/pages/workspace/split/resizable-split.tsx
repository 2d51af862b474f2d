import './resizable-split.css';
import { readStoredSize, storeSize } from '@ui-base/state/stored-size';
import { classNames } from '@ui-base/text/class-names';
import {
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { clampWidth, type SplitLimits, splitBounds } from './split-bounds';

interface ResizableSplitProps extends SplitLimits {
  children: [ReactNode, ReactNode];
  /** The separator's accessible name. */
  label: string;
  storageKey: string;
  initialWidth: number;
  /** The pane whose width is controlled; the other takes the rest. */
  fixedPane?: 'start' | 'end';
  className?: string;
}

const KEY_STEP = 16;

/** Two panes side by side. The chosen width is kept while the window is too narrow for it. */
export function ResizableSplit({
  children,
  label,
  storageKey,
  initialWidth,
  fixedPane = 'end',
  className,
  ...limits
}: ResizableSplitProps) {
  const id = useId();
  const [hostRef, hostWidth] = useHostWidth();
  const [chosenWidth, setChosenWidth] = useState(() =>
    clampWidth(readStoredSize(storageKey) ?? initialWidth, splitBounds(limits, 0)),
  );
  const [drag, setDrag] = useState<{ x: number; width: number }>();
  const bounds = splitBounds(limits, hostWidth);
  const width = clampWidth(chosenWidth, bounds);
  const growthToRight = fixedPane === 'end' ? -1 : 1;

  const choose = (wanted: number) => {
    const next = clampWidth(wanted, bounds);
    setChosenWidth(next);
    storeSize(storageKey, next);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const step = KEY_STEP * growthToRight;
    const wanted = {
      ArrowLeft: width - step,
      ArrowRight: width + step,
      Home: bounds.lower,
      End: bounds.upper,
    }[event.key];
    if (wanted === undefined) return;
    event.preventDefault();
    choose(wanted);
  };
  const startDrag = (event: PointerEvent) => {
    if (event.button !== 0) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    setDrag({ x: event.clientX, width });
  };
  const moveDrag = ({ clientX }: PointerEvent) => {
    if (drag) choose(drag.width + (clientX - drag.x) * growthToRight);
  };

  const columns = [`${width}px`, '1px', 'minmax(0, 1fr)'];
  return (
    <div
      ref={hostRef}
      className={classNames('kx-split', drag && 'kx-split--dragging', className)}
      style={{ gridTemplateColumns: (fixedPane === 'end' ? columns.reverse() : columns).join(' ') }}
    >
      <div id={`${id}-0`} className="kx-split__pane">
        {children[0]}
      </div>
      <hr
        className="kx-split__separator"
        tabIndex={0}
        aria-orientation="vertical"
        aria-label={label}
        aria-controls={`${id}-0 ${id}-1`}
        aria-valuemin={bounds.lower}
        aria-valuemax={Math.round(bounds.upper)}
        aria-valuenow={width}
        onKeyDown={onKeyDown}
        onPointerDown={startDrag}
        onPointerMove={moveDrag}
        onLostPointerCapture={() => setDrag(undefined)}
        onDoubleClick={() => choose(initialWidth)}
      />
      <div id={`${id}-1`} className="kx-split__pane">
        {children[1]}
      </div>
    </div>
  );
}

function useHostWidth() {
  const hostRef = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState(0);
  useLayoutEffect(() => {
    const host = hostRef.current!;
    // A hidden page measures 0; its last width is the better guess for when it returns.
    const measure = () => setWidth((last) => host.clientWidth || last);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(host);
    return () => observer.disconnect();
  }, []);
  return [hostRef, width] as const;
}
