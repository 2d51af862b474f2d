/*
 * Measures units of work and turns their results into events. startSpan decides whether work joins
 * the parent's trace or begins a new one; a child shares its root's trace id, trigger and history.
 * A span runs until finish, and its events pass through emit to the controller only while the span
 * and its ancestors are valid. Bindings supply the owner's identity and liveness, so a span stops
 * reporting when its component goes away.
 */
import type { FaultKind } from '@workspace-ui/client/fault';
import { type ReportedFailure, reportFailure } from './failure-report';
import { randomHexId } from './hex-id';
import type { MonitoringController } from './monitoring-controller';
import { SpanHistory } from './span-history';
import type {
  EndReason,
  EventSource,
  FailureRecord,
  Gap,
  RawDiagnostics,
  Relation,
  SpanNode,
  SpanStatus,
  TraceLink,
  TraceSnapshot,
  Trigger,
} from './telemetry';
import { buildTraceSnapshot, traceLink } from './trace-snapshot';

/** The owner of spans: a component, or a region of one. */
export interface MonitoringBinding {
  readonly controller: MonitoringController;
  active(): boolean;
  source(region?: string): EventSource;
  /** The scope within which fetched data is linked to its spans. */
  dataScope(): string;
  contextGap(): Gap | undefined;
  readonly parent?: Span;
  readonly related?: readonly Span[];
}

/** One unit of work, which ends exactly once. */
export class Span {
  readonly node: SpanNode;
  readonly traceId: string;
  readonly trigger: Trigger;
  readonly root: Span;
  readonly history: SpanHistory;
  readonly controller: MonitoringController;
  /**
   * Compared with the controller's epoch later, so switching monitoring off and on again does not
   * revive old spans.
   */
  readonly #epoch: number;
  #start = performance.now();
  #end: number | undefined;
  #occurredAt: number | undefined;

  constructor(
    readonly binding: MonitoringBinding,
    stage: string,
    trigger: Trigger,
    readonly parent?: Span,
  ) {
    this.controller = binding.controller;
    this.#epoch = binding.controller.epoch;
    // Must be set before the node is built, whose start offset is measured from the root. For a
    // root span that offset is 0.
    this.root = parent?.root ?? this;
    this.history = parent?.history ?? new SpanHistory();
    this.traceId = parent?.traceId ?? randomHexId(16);
    this.trigger = parent?.trigger ?? trigger;
    const source = binding.source();
    this.node = {
      spanId: randomHexId(8),
      parentSpanId: parent?.node.spanId ?? null,
      stage,
      source,
      status: 'running',
      startOffsetMs: this.#start - this.root.#start,
      elapsedMs: null,
      attempt: this.controller.nextAttempt(source.component.instanceId, stage),
    };
    this.history.add(this);
    // Only roots are registered; the controller reaches the other spans through the root's
    // history.
    if (!parent) this.controller.observeRoot(this);
  }

  /** Whether the span still belongs to the current monitoring session. */
  get available(): boolean {
    const { controller, binding, history } = this;
    const isSamePeriod = controller.options !== undefined && controller.epoch === this.#epoch;
    return isSamePeriod && binding.controller === controller && !history.disposed && binding.active();
  }

  /**
   * Stricter than available: a cancelled span, or one below a cancelled ancestor, may no longer
   * emit even if it finished properly itself.
   */
  get valid(): boolean {
    return this.available && this.node.status !== 'cancelled' && (this.parent?.valid ?? true);
  }

  child(stage: string, binding = this.binding): Span {
    return new Span(binding, stage, this.trigger, this);
  }

  /** Returns the ancestors, nearest first. */
  ancestors(): Span[] {
    return this.parent ? [this.parent, ...this.parent.ancestors()] : [];
  }

  /** Returns true if this call ended the span and the span is still monitored. */
  finish(status: Exclude<SpanStatus, 'running'> = 'ready', endReason?: EndReason): boolean {
    if (this.node.status !== 'running') return false;
    // Leaves the pending set before descendants are cancelled, so the pass below does not meet
    // this span again.
    this.history.end(this);
    Object.assign(this.node, { status, elapsedMs: this.#elapsed(), ...(endReason && { endReason }) });
    if (status === 'cancelled') this.history.cancelBelow(this, endReason);
    // A cancelled span is never valid, so cancelling returns false even when this call ended the
    // span.
    return this.valid;
  }

  ready() {
    const visibility = globalThis.document?.hidden ? 'hidden' : 'visible';
    return { durationMs: this.#elapsed(), visibility } as const;
  }

  emit(name: string, params: Record<string, unknown>, raw?: RawDiagnostics): string | undefined {
    if (!this.valid) return undefined;
    const { node, traceId, trigger, root } = this;
    const { spanId, parentSpanId, attempt, source } = node;
    // Counts the events of the whole trace. The number is used up even if the controller then
    // filters the event out, so a host may see 1 and then 3.
    const sequence = ++this.history.sequence;
    const trace = { traceId, spanId, parentSpanId, rootSpanId: root.node.spanId, attempt, sequence, trigger };
    return this.controller.emit({ name, source, trace, params, raw, occurredAt: this.#occurredAt });
  }

  fail(name: string, error: unknown, kind?: FaultKind, details?: ReportedFailure): FailureRecord | undefined {
    return reportFailure(this, name, error, kind, details);
  }

  gap(gap: Gap): void {
    this.history.gaps.add(gap);
  }

  link(span: Span, relation: Relation): void {
    this.history.link(traceLink(span.snapshot(false), span.node.spanId, relation));
  }

  snapshot(includeLinks = true): TraceSnapshot {
    return buildTraceSnapshot(this, includeLinks);
  }

  /** For work that was measured before its span could be started. */
  timing(start: number, end?: number, occurredAt?: number): void {
    // The elapsed time is fixed by finish, so call this before the span ends. Offsets already
    // stored in child spans are not recalculated if a root is moved.
    this.#start = start;
    this.#end = end;
    this.#occurredAt = occurredAt;
    this.node.startOffsetMs = start - this.root.#start;
  }

  dispose(): void {
    this.history.dispose();
  }

  #elapsed(): number {
    // Without a preset end, time runs to now. An end before the start gives 0 rather than a
    // negative duration.
    return Math.max(0, (this.#end ?? performance.now()) - this.#start);
  }
}

/** Returns undefined while monitoring is off. A retry starts a new trace that links to the first attempt. */
export function startSpan(
  binding: MonitoringBinding,
  stage: string,
  trigger: Trigger = 'programmatic',
  retryOf?: TraceLink,
): Span | undefined {
  const { controller, parent } = binding;
  if (!controller.options || !binding.active()) return undefined;
  // A retry never nests, even under a valid parent. The child takes the new binding, so it may
  // belong to another component than its parent.
  if (!retryOf && parent?.valid && parent.controller === controller) return parent.child(stage, binding);

  const root = new Span(binding, stage, retryOf ? 'retry' : trigger);
  const gap = binding.contextGap();
  if (gap) root.gap(gap);
  if (retryOf) root.history.link(retryOf);
  else if (parent?.available) root.link(parent, 'render-input');
  else if (parent) root.gap(parent.controller === controller ? 'started-before-enabled' : 'disabled-scope');
  return root;
}

export interface RegionOptions {
  /** Null forces a root span, even if the binding has a parent. */
  parent?: Span | null;
  related?: readonly Span[];
}

/** Returns a binding for one region of a component, valid while its controller stays the same. */
export function regionBinding(
  binding: MonitoringBinding,
  region: string,
  { parent = binding.parent, related = binding.related }: RegionOptions = {},
): MonitoringBinding {
  const { controller } = binding;
  return {
    controller,
    // The controller is captured above, so once the component moves to another one this binding
    // goes inactive instead of following it.
    active: () => binding.active() && binding.controller === controller,
    source: () => binding.source(region),
    dataScope: () => binding.dataScope(),
    contextGap: () => binding.contextGap(),
    parent: parent ?? undefined,
    related,
  };
}
