import { useEffect, useEffectEvent } from 'react';

interface Layer {
  /** Gives false when the key isn't meant for this surface. Without it the surface closes by itself. */
  onEscape?(event: KeyboardEvent): boolean | undefined;
}

type AnyKeyEvent = Pick<KeyboardEvent, 'key' | 'defaultPrevented' | 'preventDefault' | 'stopPropagation'>;

/** The open surfaces, the latest last. */
const layers: Layer[] = [];

/**
 * Escape closes the surface opened last and goes no further. A dialog of the control kit, which closes by
 * itself, gives no handler: it only protects those below it.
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

/** Nothing else takes the key for itself: neither the platform nor whatever encloses the surface. */
export function consumeKey(event: AnyKeyEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
