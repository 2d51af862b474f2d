import { SurfaceActiveScope } from '@ui-base/surface/surface-active';
import { type ReactNode, type Ref, useState } from 'react';
import type { ConsoleMode } from '../options/console-props';

export interface ConsolePanelProps {
  ref: Ref<HTMLDivElement>;
  panelId: string;
  mode: ConsoleMode;
  active: boolean;
  /** Mounts the content before it is first shown. */
  eager?: boolean;
  isAnimating: boolean;
  onTransitionEnd(): void;
  children: ReactNode;
}

const ENTRANCES = { conversation: 'from-left', command: 'from-right' };

/** Mounts its content when first shown and afterwards only hides it, so drafts and scroll positions stay. */
export function ConsolePanel({
  ref,
  panelId,
  mode,
  active,
  eager = false,
  isAnimating,
  onTransitionEnd,
  children,
}: ConsolePanelProps) {
  const [wasActive, setWasActive] = useState(active);
  if (active && !wasActive) setWasActive(true);
  return (
    <div
      ref={ref}
      id={`${panelId}-${mode}`}
      className={`kx-console__panel kx-console__panel--${mode}`}
      data-panel-transition={isAnimating ? ENTRANCES[mode] : undefined}
      tabIndex={-1}
      hidden={!active}
      onAnimationEnd={({ target, currentTarget }) => target === currentTarget && onTransitionEnd()}
    >
      {(wasActive || eager) && <SurfaceActiveScope active={active}>{children}</SurfaceActiveScope>}
    </div>
  );
}
