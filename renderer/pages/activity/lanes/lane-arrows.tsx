import type { ReactNode } from 'react';

/** An arrow's colour shows the kind of data that it carries. */
export const FLOW = {
  ask: 'var(--kx-ui-color-flow-ask)',
  inject: 'var(--kx-ui-color-flow-inject)',
  commit: 'var(--kx-ui-color-flow-commit)',
  pending: 'var(--kx-ui-color-flow-pending)',
} as const;

type FlowColor = (typeof FLOW)[keyof typeof FLOW];

interface FigureProps {
  color: string;
  height?: number;
  children: ReactNode;
}

const Figure = ({ color, height = 16, children }: FigureProps) => (
  <svg
    width={218}
    height={height}
    viewBox={`0 0 218 ${height}`}
    fill="none"
    stroke={color}
    strokeWidth={1.8}
    strokeLinejoin="round"
    aria-hidden="true"
  >
    {children}
  </svg>
);

const HEAD_TO_MEMORY = 'M205 3l6 5-6 5';
const HEAD_TO_DIALOG = 'M13 3L7 8l6 5';

/** From the dialog to the memory. */
export function LaneArrowOut({ color, dashed = false }: { color: FlowColor; dashed?: boolean }) {
  return (
    <Figure color={color}>
      <circle cx="5" cy="8" r="3" fill={color} stroke="none" />
      <path d="M8 8h199" strokeDasharray={dashed ? '4 3' : undefined} />
      <path d={HEAD_TO_MEMORY} strokeLinecap="round" />
    </Figure>
  );
}

/** From the memory back to the dialog. */
export function LaneArrowIn({ color }: { color: FlowColor }) {
  return (
    <Figure color={color}>
      <path d={HEAD_TO_DIALOG} strokeLinecap="round" />
      <path d="M11 8h199" />
      <circle cx="213" cy="8" r="3" fill={color} stroke="none" />
    </Figure>
  );
}

/** A request and its response in one arrow. */
export function LaneArrowBoth() {
  return (
    <Figure color={FLOW.pending}>
      <path d={HEAD_TO_DIALOG} stroke={FLOW.inject} strokeLinecap="round" />
      <path d="M11 8h196" strokeDasharray="4 3" />
      <path d={HEAD_TO_MEMORY} strokeLinecap="round" />
    </Figure>
  );
}

/** The placeholder for a step without an exchange. */
export function LaneGap() {
  return (
    <Figure color="var(--kx-ui-color-border-strong)" height={14}>
      <path d="M0 7h218" strokeDasharray="4 4" />
    </Figure>
  );
}
