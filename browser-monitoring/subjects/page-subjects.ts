import type { Source, SubjectDefinition } from './subject';
import { wrapMethod } from './wrap-method';

/** Matches the client's own reports, which no monitor may see. */
export const COLLECT_PATTERN = /\/monitor_web\/collect|\/monitor_browser\/collect\/batch/i;

/** Adds a listener in the capture phase and returns the function that removes it. */
export function onEvent<E extends Event>(
  target: EventTarget,
  type: string,
  listener: (event: E) => void,
): () => void {
  target.addEventListener(type, listener as EventListener, true);
  return () => target.removeEventListener(type, listener as EventListener, true);
}

export const allOf = (teardowns: (() => void)[]) => (): void => {
  for (const teardown of teardowns) teardown();
};

/** Returns undefined where the browser has no such timing entries. */
export function observeTiming(
  type: string,
  onEntry: (entry: PerformanceEntry) => void,
  buffered = false,
): PerformanceObserver | undefined {
  if (!globalThis.PerformanceObserver?.supportedEntryTypes?.includes(type)) return undefined;
  const observer = new PerformanceObserver((list) => list.getEntries().forEach(onEntry));
  observer.observe({ type, buffered });
  return observer;
}

const timingSource =
  (type: string): Source<PerformanceEntry> =>
  (next, attach) => {
    const observer = observeTiming(type, (entry) => COLLECT_PATTERN.test(entry.name) || next(entry));
    attach(() => observer?.disconnect());
  };

/** A source that fires once, and at once for everyone who subscribes later. */
const signalSource =
  (start: (fire: () => void) => () => void): Source<void> =>
  (next, attach) => {
    let hasFired = false;
    const stop = start(() => {
      hasFired = true;
      next();
    });
    attach(stop, (subscriber) => hasFired && subscriber());
  };

export const RESOURCE_TIMING: SubjectDefinition<PerformanceEntry> = ['resource_0', timingSource('resource')];

export const LONG_TASK: SubjectDefinition<PerformanceEntry> = ['longtask_0', timingSource('longtask')];

export const HIDDEN: SubjectDefinition<boolean> = [
  'hidden_3',
  (next, attach) => {
    const isHidden = () => document.visibilityState === 'hidden';
    const teardowns = [
      onEvent(document, 'visibilitychange', () => next(isHidden())),
      onEvent(window, 'pagehide', () => next(true)),
      onEvent(window, 'pageshow', () => next(false)),
    ];
    attach(allOf(teardowns), (subscriber) => subscriber(isHidden()));
  },
];

export const UNLOAD: SubjectDefinition<void> = [
  'unload_0',
  (next, attach) => {
    const stop = onEvent(window, 'pagehide', () => {
      stop();
      next();
    });
    attach(stop);
  },
];

export const HISTORY: SubjectDefinition<string> = [
  'history_0',
  (next, attach) => {
    const announce = () => next(location.href);
    const wraps = (['pushState', 'replaceState'] as const).map((name) =>
      wrapMethod(
        history,
        name,
        (original) =>
          function (this: History, ...args) {
            try {
              original.apply(this, args);
            } finally {
              announce();
            }
          },
      ),
    );
    attach(allOf([...wraps, onEvent(window, 'popstate', announce)]));
  },
];

export const HASH: SubjectDefinition<string> = [
  'hash_0',
  (next, attach) => attach(onEvent(window, 'hashchange', () => next(location.href))),
];

export const ACTIVATED: SubjectDefinition<void> = [
  'activated_0',
  signalSource((fire) => {
    if (!('prerendering' in document && document.prerendering)) fire();
    return onEvent(document, 'prerenderingchange', fire);
  }),
];

export const DOM_LOADED: SubjectDefinition<void> = [
  'domLoad_1',
  signalSource((fire) => {
    if (document.readyState !== 'loading') setTimeout(fire);
    return onEvent(document, 'DOMContentLoaded', () => setTimeout(fire));
  }),
];
