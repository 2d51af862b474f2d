import './lanes.css';
import type { ReactNode } from 'react';
import type { TurnOrder } from './turn-order';

/** Selects the scroll container. */
export const LANES_SELECTOR = '.kx-lanes';

interface LaneStageProps {
  label: string;
  heads: ReactNode;
  turnOrder: TurnOrder;
  children: ReactNode;
}

/** Lays out three lanes side by side: the dialog, the exchanges and the memory. */
export function LaneStage({ label, heads, turnOrder, children }: LaneStageProps) {
  return (
    <section
      // The key resets the scroll position when the order changes.
      key={turnOrder}
      className="kx-lanes"
      aria-label={label}
      // Focusable, so that the keyboard scrolls it after a click.
      // biome-ignore lint/a11y/noNoninteractiveTabindex: an area that scrolls has to be reached by keyboard
      tabIndex={0}
    >
      <div className="kx-lanes__sheet">
        {heads}
        {children}
      </div>
    </section>
  );
}

interface LaneRowProps {
  dialog: ReactNode;
  bridge: ReactNode;
  memory: ReactNode;
}

/** One row across the three lanes. */
export function LaneRow({ dialog, bridge, memory }: LaneRowProps) {
  return (
    <div className="kx-lane-row" lang="zh-CN">
      <div className="kx-lane-row__dialog">{dialog}</div>
      <div className="kx-lane-row__bridge">{bridge}</div>
      <div className="kx-lane-row__memory">{memory}</div>
    </div>
  );
}
