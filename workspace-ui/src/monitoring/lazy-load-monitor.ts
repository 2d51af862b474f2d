/*
 * Reports lazy loads as spans, even when a load starts or ends before its component is mounted.
 * `watch` notes the times and the outcome in a pending `Load`, and `#flush` later turns these into
 * a span and its event. While mounted, flushing happens at the start and at the end of a load;
 * otherwise it waits for `mount`, or for `caught` if the error kept the component from mounting.
 */
import type { MonitoringController } from './monitoring-controller';
import type { MonitoringFlow, MonitoringFrame } from './monitoring-frame';
import { regionBinding, type Span, startSpan } from './span';
import { traceLink } from './trace-snapshot';

/** The views that are loaded on demand, with the region of their component. */
const lazyLoadRegions = {
  file_preview_viewer_load: 'viewer-loader',
  file_preview_editor_load: 'editor-loader',
  halvet_bot_composer_load: 'composer',
  halvet_bot_message_list_load: 'message-list',
} as const;

export type LazyLoadStage = keyof typeof lazyLoadRegions;

interface Load {
  controller: MonitoringController;
  /**
   * Noted when the load starts. `#flush` discards the load unreported if the controller or its
   * epoch has changed since.
   */
  epoch: number;
  start: number;
  flow?: MonitoringFlow;
  span?: Span;
  /** Set when the load has succeeded or failed. */
  end?: { at: number; occurredAt: number; error?: unknown };
}

/** Tracks the lazy loads of one component. A load may start and finish before the component mounts. */
export class LazyLoadMonitor {
  readonly #pending = new Set<Load>();
  #isMounted = false;

  constructor(
    readonly frame: MonitoringFrame,
    readonly stage: LazyLoadStage,
  ) {}

  async watch<T>(load: () => Promise<T>, flow?: MonitoringFlow): Promise<T> {
    const { controller } = this.frame;
    const watched: Load = { controller, epoch: controller.epoch, start: performance.now(), flow };
    const end = (error?: unknown) => {
      watched.end = { at: performance.now(), occurredAt: Date.now(), error };
      if (this.#isMounted) this.#flush(watched);
    };
    this.#pending.add(watched);
    if (this.#isMounted) this.#flush(watched);
    try {
      const loaded = await load();
      end();
      return loaded;
    } catch (error) {
      end(error);
      throw error;
    }
  }

  mount(): () => void {
    this.#isMounted = true;
    // `#flush` deletes finished loads from this set, which a Set allows during iteration.
    for (const load of this.#pending) this.#flush(load);
    return () => {
      this.#isMounted = false;
      // Loads still pending at unmount end as cancelled. Clearing the set keeps a later mount from
      // reporting them.
      for (const { span } of this.#pending) span?.finish('cancelled', 'unmount');
      this.#pending.clear();
    };
  }

  /** Reports a load whose error reached a boundary before its component could mount. */
  caught(error: unknown): void {
    for (const load of this.#pending) if (load.end?.error === error) this.#flush(load);
  }

  #flush(load: Load): void {
    const { frame, stage } = this;
    // The load stays pending while the frame is inactive, so a later flush can still report it.
    if (!frame.active()) return;
    if (frame.controller !== load.controller || frame.controller.epoch !== load.epoch) {
      this.#pending.delete(load);
      return;
    }
    // A load may be flushed twice, and the second time reuses the span. One that runs from 100 to
    // 450 while mounted gets its start first, then both times.
    load.span ??= this.#start(load);
    const { span, end } = load;
    span?.timing(load.start, end?.at, end?.occurredAt);
    if (!end) return;
    this.#pending.delete(load);
    if (end.error === undefined) {
      if (!span?.finish()) return;
      frame.recordRetry(stage);
      span.emit(`${stage}_ready`, { ...span.ready(), cacheState: 'unknown' });
    } else {
      const failure = span?.fail(`${stage}_fail`, end.error, 'resource-load');
      // Stores a link to the failed span under this stage, for `#start` to pick up when the load
      // is tried again.
      if (failure) frame.recordRetry(stage, traceLink(failure.snapshot, failure.trace.spanId, 'retry-of'));
    }
  }

  #start({ flow }: Load): Span | undefined {
    const { frame, stage } = this;
    const spans = flow?.spans ?? [];
    // Just a single flow span can be the parent. With two or more, the frame's parent is used and
    // the flow's spans become related ones.
    const binding = regionBinding(frame, lazyLoadRegions[stage], {
      parent: spans.length === 1 ? spans[0] : frame.parent,
      related: spans.length ? spans : frame.related,
    });
    return startSpan(binding, stage, 'programmatic', frame.retryLink(stage));
  }
}
