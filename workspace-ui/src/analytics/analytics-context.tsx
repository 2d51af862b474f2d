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

/** The calling component's emitter, or nothing while no host wants events. */
export function useAnalytics(): AnalyticsEmitter | undefined {
  const options = useContext(AnalyticsContext);
  const instance = useRef<{ id?: string }>({});
  return useMemo(() => options && createAnalyticsEmitter(options, instance.current), [options]);
}

/** For callbacks that may run later; empty once the component is gone. */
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

/** For clicks and selections that need no more than their name. */
export function useEmitEvent(): (name: string) => void {
  const emitter = useAnalyticsRef();
  return useCallback((name) => emitter.current?.emit(name), [emitter]);
}
