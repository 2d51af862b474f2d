import {
  createContext,
  type ReactNode,
  type RefObject,
  useCallback,
  useContext,
  useLayoutEffect,
  useMemo,
  useRef,
} from 'react';
import { type AnalyticsEmitter, type AnalyticsOptions, createAnalyticsEmitter } from './analytics-emitter';

const AnalyticsContext = createContext<AnalyticsOptions | undefined>(undefined);

export function AnalyticsProvider({
  analytics,
  children,
}: {
  analytics?: AnalyticsOptions;
  children: ReactNode;
}) {
  const enclosing = useContext(AnalyticsContext);
  return <AnalyticsContext value={analytics ?? enclosing}>{children}</AnalyticsContext>;
}

/** Returns the calling component's emitter, or undefined while analytics is off. */
export function useAnalytics(): AnalyticsEmitter | undefined {
  const options = useContext(AnalyticsContext);
  const instance = useRef<{ id?: string }>({});
  return useMemo(() => options && createAnalyticsEmitter(options, instance.current), [options]);
}

/** Returns the emitter in a ref, for deferred callbacks. It is cleared on unmount. */
export function useAnalyticsRef(): RefObject<AnalyticsEmitter | undefined> {
  const emitter = useAnalytics();
  const latest = useRef(emitter);
  useLayoutEffect(() => {
    latest.current = emitter;
    return () => {
      latest.current = undefined;
    };
  }, [emitter]);
  return latest;
}

/** Returns a function that emits an event without parameters. */
export function useEmitEvent(): (name: string) => void {
  const emitter = useAnalyticsRef();
  return useCallback((name) => emitter.current?.emit(name), [emitter]);
}
