import { useEffect, useEffectEvent } from 'react';

interface Layer {
  /** Returns false to let the key pass. Omit it for a surface that handles Escape itself. */
  onEscape?(event: KeyboardEvent): boolean | undefined;
}

type AnyKeyEvent = Pick<KeyboardEvent, 'key' | 'defaultPrevented' | 'preventDefault' | 'stopPropagation'>;

/** The open surfaces, the latest last. */
const layers: Layer[] = [];

/**
 * Escape closes only the most recently opened surface. An antd dialog closes itself, so it registers without
 * a handler, just to shield the surfaces below it.
 */
export function useEscapeLayer(open: boolean, onEscape?: Layer['onEscape']): void {
  const handle = useEffectEvent((event: KeyboardEvent) => onEscape?.(event));
  const closesItself = !onEscape;
  useEffect(() => {
    if (!open) return;
    const layer: Layer = closesItself ? {} : { onEscape: (event) => handle(event) };
    if (!layers.length) document.addEventListener('keydown', closeLast);
    layers.push(layer);
    return () => {
      layers.splice(layers.indexOf(layer), 1);
      if (!layers.length) document.removeEventListener('keydown', closeLast);
    };
  }, [open, closesItself]);
}

function closeLast(event: KeyboardEvent): void {
  if (event.isComposing || !isUnhandledEscape(event)) return;
  for (const layer of layers.toReversed()) {
    if (!layer.onEscape) return;
    if (layer.onEscape(event) === false) continue;
    consumeKey(event);
    return;
  }
}

export const isUnhandledEscape = (event: AnyKeyEvent): boolean =>
  event.key === 'Escape' && !event.defaultPrevented;

/** Prevents the key's default action and stops its propagation. */
export function consumeKey(event: AnyKeyEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
