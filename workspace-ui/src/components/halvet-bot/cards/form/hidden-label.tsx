import '@ui-base/theme/visually-hidden.css';
import type { ReactNode } from 'react';

/** A label for assistive technology only, where the card's heading already shows the same words. */
export const hiddenLabel = (label: ReactNode): ReactNode => (
  <span className="kx-halvet-bot__interaction-sr kx-visually-hidden">{label}</span>
);
