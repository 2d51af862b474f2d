/*
 * Keeps a diagram's zoom and offset as plain values and steps the zoom within fixed bounds.
 */
import { clamp } from '@ui-base/numbers/clamp';

export interface DiagramView {
  zoom: number;
  x: number;
  y: number;
}

export const INITIAL_VIEW: DiagramView = { zoom: 1, x: 0, y: 0 };
export const MIN_ZOOM = 0.5;
export const MAX_ZOOM = 3;

/**
 * Rounding removes float residue: 1.1 + 0.1 is stored as 1.2, not 1.2000000000000002.
 */
export function zoomedBy(view: DiagramView, step: number): DiagramView {
  const zoom = Math.round((view.zoom + step) * 100) / 100;
  return { ...view, zoom: clamp(zoom, MIN_ZOOM, MAX_ZOOM) };
}
