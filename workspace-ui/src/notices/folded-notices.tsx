/*
 * Shows a list of notices as a stack of layers that a button opens and closes. A four-state
 * machine drives it: the two moving states last as long as the transition, then settle into
 * expanded or collapsed. Each layer measures its content, because a height can only animate
 * between definite values.
 */
import './folded-notices.css';
import { prefersReducedMotion } from '@ui-base/theme/reduced-motion';
import type { NoticeData } from '@workspace-ui/context/notice-data';
import { ChevronRightIcon } from '@workspace-ui/icons/interface-icons';
import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';

export interface FoldedNoticesProps {
  /** The BEM block of the class names, which a host's styles may use. */
  block: string;
  notices: readonly NoticeData[];
  renderNotice(notice: NoticeData): ReactNode;
  /** Returns the label for the number of notices behind the front one. */
  moreLabel(count: number): string;
  collapseLabel: string;
}

/**
 * Counts the front layer, so at most two others peek out.
 */
const VISIBLE_LAYERS = 3;
const PEEK_HEIGHT = 10;
const TRANSITION_MS = 220;

/** The newest notice in front; the others peek out behind it until the stack is opened. */
export function FoldedNotices(props: FoldedNoticesProps) {
  const { block, notices, renderNotice, moreLabel, collapseLabel } = props;
  const [state, toggle] = useFolding();
  const list = useRef<HTMLDivElement>(null);
  // The list arrives oldest first, so reversing it gives the newest notice depth 0, the front.
  const layers = notices.toReversed();
  if (!layers.length) return null;
  const classOf = (name: string) => `kx-folded-notices${name} ${block}${name}`;

  const isOpen = state === 'opening' || state === 'expanded';
  // Also true while closing: all layers are still rendered then, so that those beyond the third
  // can shrink to nothing before they are dropped. A single notice never counts as folded.
  const isFolded = !isOpen && layers.length > 1;
  const modifiers = [
    isFolded && 'collapsed',
    state === 'expanded' && 'settled',
    state === 'closing' && 'closing',
  ];
  const rootClasses = [classOf(''), ...modifiers.filter(Boolean).map((modifier) => classOf(`--${modifier}`))];

  return (
    <div className={rootClasses.join(' ')}>
      <div ref={list} className={classOf('__list')}>
        {layers.slice(0, state === 'collapsed' ? VISIBLE_LAYERS : undefined).map((notice, depth) => (
          <Layer key={notice.id} className={classOf('__layer')} depth={depth} isFolded={isFolded}>
            {renderNotice(notice)}
          </Layer>
        ))}
      </div>
      {layers.length > 1 && (
        // One button both expands and collapses, so that it retains the focus.
        <button
          type="button"
          className={`kx-folded-notices__toggle ${classOf(isOpen ? '__collapse' : '__more')}`}
          aria-expanded={isOpen}
          onClick={() => {
            toggle();
            // `isOpen` still has its value from before the click, so this runs on closing and
            // brings the front notice back into view.
            if (isOpen && list.current) list.current.scrollTop = 0;
          }}
        >
          {isOpen ? collapseLabel : moreLabel(layers.length - 1)}
          <ChevronRightIcon className={classOf('__collapse-icon')} width={12} height={12} />
        </button>
      )}
    </div>
  );
}

type FoldingState = 'collapsed' | 'opening' | 'expanded' | 'closing';

function useFolding(): [FoldingState, toggle: () => void] {
  const [state, setState] = useState<FoldingState>('collapsed');
  useEffect(() => {
    // Only the moving states need a timer; the other two wait for a click.
    if (state === 'collapsed' || state === 'expanded') return;
    const isCalm = prefersReducedMotion();
    const settle = () => setState(state === 'opening' ? 'expanded' : 'collapsed');
    // With reduced motion the state still passes through the moving one, but settles on the next
    // timer tick.
    const timer = setTimeout(settle, isCalm ? 0 : TRANSITION_MS);
    return () => clearTimeout(timer);
  }, [state]);
  // A click during a transition reverses it: closing turns into opening, and the effect's cleanup
  // cancels the old timer.
  const toggle = () => setState(state === 'opening' || state === 'expanded' ? 'closing' : 'opening');
  return [state, toggle];
}

interface LayerProps {
  className: string;
  depth: number;
  isFolded: boolean;
  children: ReactNode;
}

/** Measures its content's height, so that it can animate open. */
function Layer({ className, depth, isFolded, children }: LayerProps) {
  const content = useRef<HTMLDivElement>(null);
  const [height, setHeight] = useState(0);
  useEffect(() => {
    const element = content.current;
    if (!element) return;
    // Observes the inner element, whose height follows the content, while the outer one has the
    // animated height set on it.
    const observer = new ResizeObserver(() => setHeight(element.offsetHeight));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  // When folded, depths 1 and 2 are 10 pixels high and depth 3 onwards 0. The front layer gets no
  // explicit height, so it fits its content.
  const peek = depth < VISIBLE_LAYERS ? PEEK_HEIGHT : 0;
  const style = {
    '--kx-task-notice-depth': depth,
    height: depth === 0 ? undefined : isFolded ? peek : height,
  } as CSSProperties;
  // Layers behind the front one can't be clicked or focused until the stack opens.
  return (
    <div className={className} style={style} inert={isFolded && depth > 0}>
      <div ref={content}>{children}</div>
    </div>
  );
}
