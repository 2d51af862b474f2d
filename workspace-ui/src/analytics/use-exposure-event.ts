import { type RefCallback, type RefObject, useCallback, useLayoutEffect, useRef } from 'react';
import { useAnalytics } from './analytics-context';
import { observeFirstVisibility } from './first-visibility';

export interface Exposure {
  /** The event is sent once per identity. Defaults to the event's name. */
  identity?: unknown;
  params?: () => Record<string, unknown>;
  enabled?: boolean;
}

/**
 * Returns a ref for the element whose first exposure is reported, or undefined if the host doesn't want the
 * event.
 */
export function useExposureEvent(
  name: string,
  { identity = name, params, enabled = true }: Exposure = {},
): RefCallback<Element> | undefined {
  const emitter = useAnalytics();
  const wanted = enabled && emitter?.enabled(name) ? emitter : undefined;
  const latestParams = useRef(params);
  const isSent = useRef(false);

  useLayoutEffect(() => {
    latestParams.current = params;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each identity is sent once, also when it returns
  useLayoutEffect(() => {
    return () => {
      isSent.current = false;
    };
  }, [identity, enabled]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new identity observes the element again
  const watch = useCallback(
    (element: Element | null) => {
      if (!element || isSent.current) return;
      return observeFirstVisibility(element, () => {
        isSent.current = true;
        wanted?.emit(name, latestParams.current);
      });
    },
    [name, identity, wanted],
  );
  return wanted && watch;
}

/** Like `useExposureEvent`, once for each opening of a dialog or drawer. */
export function useOpenExposure(name: string, open: boolean): RefCallback<Element> | undefined {
  return useExposureEvent(name, { identity: open, enabled: open });
}

/** Like `useExposureEvent`, for an element that the component also needs a ref to. */
export function useExposureRef<E extends Element>(
  name: string,
  reference: RefObject<E | null>,
): RefCallback<E> {
  const watch = useExposureEvent(name);
  return useCallback(
    (element: E | null) => {
      reference.current = element;
      const stop = watch?.(element);
      return () => {
        reference.current = null;
        if (typeof stop === 'function') stop();
      };
    },
    [reference, watch],
  );
}
