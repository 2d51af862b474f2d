/*
 * Holds what one mounted component needs to start spans, identify itself in events and report its
 * render errors. Each update goes through enter, which replaces the controller, the ancestor and
 * the spans behind the current props; the other methods read that state. Source, data scope and
 * context gap are found by walking up the ancestor frames. Leaving a controller, by a change or on
 * dispose, clears the retry links and has that controller end the work held under the component's
 * id.
 */
import { randomHexId } from './hex-id';
import type { MonitoredOperation } from './monitored-operation';
import type { MonitoringController } from './monitoring-controller';
import { type MonitoringBinding, regionBinding, type Span, startSpan } from './span';
import type { EventSource, FailureRecord, Gap, TraceLink } from './telemetry';
import { traceLink } from './trace-snapshot';

/** The operation whose result a part of the page displays. */
export interface MonitoringFlow {
  operation?: MonitoredOperation;
  spans: readonly Span[];
  gap?: Gap;
}

/** A component's monitoring context at one update. */
export interface FrameSurroundings {
  controller: MonitoringController;
  ancestor?: MonitoringFrame;
  enabled: boolean;
  flow?: MonitoringFlow;
  /** The spans that produced the component's current props. */
  inputs: readonly Span[];
}

/** These components report for all their descendants, and their data is scoped to them. */
const MODULE_ROOTS = ['FileBrowser', 'Console', 'ScopeCascade'];

/** The monitoring state of one mounted component. */
export class MonitoringFrame implements MonitoringBinding {
  controller: MonitoringController;
  parent?: Span;
  related: readonly Span[] = [];
  #ancestor?: MonitoringFrame;
  #inputs: readonly Span[] = [];
  #isLive = false;
  /** Null if monitoring was off at the first update. */
  #firstController?: MonitoringController | null;
  #isLateEnabled = false;
  #retries = new Map<string, TraceLink>();
  #id?: string;

  constructor(
    readonly name: string,
    controller: MonitoringController,
  ) {
    this.controller = controller;
  }

  /**
   * Created on first use and kept across controller changes. An id that was never read can own
   * nothing, which is why #leaveScope releases nothing without one.
   */
  get id(): string {
    this.#id ??= randomHexId(16);
    return this.#id;
  }

  get isModuleRoot(): boolean {
    return MODULE_ROOTS.includes(this.name);
  }

  active(): boolean {
    return this.#isLive;
  }

  /**
   * The nearest module root at or above the component supplies the id; with none, the topmost
   * frame's id serves, so siblings share a scope.
   */
  dataScope(): string {
    return this.isModuleRoot ? this.id : (this.#ancestor?.dataScope() ?? this.id);
  }

  /**
   * Climbs until a module root, the top, or an ancestor with another controller; only the last
   * yields a gap.
   */
  contextGap(): Gap | undefined {
    if (this.isModuleRoot || !this.#ancestor) return undefined;
    return this.#ancestor.controller === this.controller ? this.#ancestor.contextGap() : 'disabled-scope';
  }

  source(region = 'root'): EventSource {
    const { name, id: instanceId } = this;
    const above = this.#ancestor?.source();
    return {
      component: { name, instanceId, region },
      module: this.isModuleRoot ? { name, instanceId } : (above?.module ?? null),
      componentPath: [...(above?.componentPath ?? []), { name, instanceId }],
      affectedComponents: [],
    };
  }

  /** Called on each update, before the effects of the component's children. */
  enter({ controller, ancestor, enabled, flow, inputs }: FrameSurroundings): void {
    // Must precede the assignment below, because the release has to reach the old controller,
    // which holds this component's spans and callbacks.
    if (controller !== this.controller) this.#leaveScope();
    this.controller = controller;
    this.#ancestor = ancestor;
    this.#inputs = inputs;
    // A module root ignores the surrounding flow. Two or more related spans give no parent, as
    // none is the sole cause.
    this.related = inputs.length || this.isModuleRoot ? inputs : (flow?.spans ?? []);
    this.parent = onlyOne(this.related);
    this.#isLive = true;
    // Flag the gap: work from before monitoring was enabled, or under another controller, wasn't observed.
    this.#isLateEnabled ||=
      enabled && this.#firstController !== undefined && this.#firstController !== controller;
    // Set once. A disabled first update stores null, so a later enabled one differs from it and
    // sets the flag above for good.
    if (this.#firstController === undefined) this.#firstController = enabled ? controller : null;
  }

  dispose(): void {
    this.#isLive = false;
    this.#leaveScope();
  }

  /** Records a failed attempt, so that the next one of the same kind links to it. */
  recordRetry(key: string, link?: TraceLink): void {
    if (link && this.#isLive && this.controller.options) this.#retries.set(key, link);
    else this.#retries.delete(key);
  }

  retryLink(key: string): TraceLink | undefined {
    return this.#retries.get(key);
  }

  renderError(
    error: unknown,
    componentStack?: string | null,
    region = 'root',
    flow?: MonitoringFlow,
  ): FailureRecord | undefined {
    if (!this.#isLive || !this.controller.options) return undefined;
    const cause = this.controller.cause(error);
    const spans = this.#spansBehind(flow);
    const parent = flow?.gap ? undefined : spans.length ? onlyOne(spans) : this.parent;
    const isRetry = cause?.rendered.includes(this.id) === true;
    const isFromBelow = cause?.source.componentPath.some(({ instanceId }) => instanceId === this.id) === true;
    // An error from a descendant whose trace is not the parent's starts a new root span, which
    // keeps the trigger of the descendant's trace.
    const isOtherTrace = isFromBelow && cause?.trace.traceId !== parent?.traceId;

    // Null, not undefined, must reach regionBinding: undefined would select the default and bring
    // back this.parent, even where a flow gap ruled it out.
    const binding = regionBinding(this, region, {
      parent: isRetry || isOtherTrace ? null : (parent ?? null),
      related: spans,
    });
    const span = startSpan(
      binding,
      'render',
      isOtherTrace ? cause?.trace.trigger : 'render',
      isRetry ? traceLink(cause.snapshot, cause.trace.spanId, 'retry-of') : undefined,
    );
    if (flow?.gap) span?.gap(flow.gap);
    const isUnexplained = !cause && !spans.some(({ available }) => available);
    if (this.#isLateEnabled && isUnexplained) span?.gap('started-before-enabled');
    return span?.fail(`${snakeCase(this.name)}_render_error`, error, 'render', { raw: { componentStack } });
  }

  #spansBehind(flow?: MonitoringFlow): readonly Span[] {
    if (flow?.operation || flow?.gap) return flow.spans;
    return this.#inputs.length ? this.#inputs : (flow?.spans ?? this.related);
  }

  #leaveScope(): void {
    this.#retries.clear();
    if (this.#id) this.controller.releaseSource(this.#id);
  }
}

const onlyOne = (spans: readonly Span[]): Span | undefined => (spans.length === 1 ? spans[0] : undefined);

/**
 * HalvetBot becomes halvet_bot. A run of capitals is not split, so ABTest becomes abtest.
 */
const snakeCase = (name: string): string => name.replace(/([a-z0-9])([A-Z])/g, '$1_$2').toLowerCase();
