import './lanes.css';
import type { ReactNode } from 'react';
import type { TurnOrder } from './turn-order';

/** The area that scrolls. */
export const LANES_SELECTOR = '.kx-lanes';

interface LaneStageProps {
  label: string;
  heads: ReactNode;
  turnOrder: TurnOrder;
  children: ReactNode;
}

/** Three lanes side by side: the dialog, what passes between, and the memory. */
export function LaneStage({ label, heads, turnOrder, children }: LaneStageProps) {
  return (
    <section
      // Another order is read from its top.
      key={turnOrder}
      className="kx-lanes"
      aria-label={label}
      // Takes the focus of a click, so that the keyboard scrolls it from then on.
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

/** What happened at one moment, seen from each lane. */
export function LaneRow({ dialog, bridge, memory }: LaneRowProps) {
  return (
    <div className="kx-lane-row" lang="zh-CN">
      <div className="kx-lane-row__dialog">{dialog}</div>
      <div className="kx-lane-row__bridge">{bridge}</div>
      <div className="kx-lane-row__memory">{memory}</div>
    </div>
  );
}
