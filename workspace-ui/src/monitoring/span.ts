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

/** What spans are started under: a component, or a region of one. */
export interface MonitoringBinding {
  readonly controller: MonitoringController;
  active(): boolean;
  source(region?: string): EventSource;
  /** Data fetched within one scope is known only there. */
  dataScope(): string;
  contextGap(): Gap | undefined;
  readonly parent?: Span;
  readonly related?: readonly Span[];
}

/** One piece of work, from its start to its only end. */
export class Span {
  readonly node: SpanNode;
  readonly traceId: string;
  readonly trigger: Trigger;
  readonly root: Span;
  readonly history: SpanHistory;
  readonly controller: MonitoringController;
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
    if (!parent) this.controller.observeRoot(this);
  }

  /** Still part of what is monitored now. */
  get available(): boolean {
    const { controller, binding, history } = this;
    const isSamePeriod = controller.options !== undefined && controller.epoch === this.#epoch;
    return isSamePeriod && binding.controller === controller && !history.disposed && binding.active();
  }

  get valid(): boolean {
    return this.available && this.node.status !== 'cancelled' && (this.parent?.valid ?? true);
  }

  child(stage: string, binding = this.binding): Span {
    return new Span(binding, stage, this.trigger, this);
  }

  /** Nearest first. */
  ancestors(): Span[] {
    return this.parent ? [this.parent, ...this.parent.ancestors()] : [];
  }

  /** True when this ended the span and what it did still counts. */
  finish(status: Exclude<SpanStatus, 'running'> = 'ready', endReason?: EndReason): boolean {
    if (this.node.status !== 'running') return false;
    this.history.end(this);
    Object.assign(this.node, { status, elapsedMs: this.#elapsed(), ...(endReason && { endReason }) });
    if (status === 'cancelled') this.history.cancelBelow(this, endReason);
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
    this.#start = start;
    this.#end = end;
    this.#occurredAt = occurredAt;
    this.node.startOffsetMs = start - this.root.#start;
  }

  dispose(): void {
    this.history.dispose();
  }

  #elapsed(): number {
    return Math.max(0, (this.#end ?? performance.now()) - this.#start);
  }
}

/** Nothing while nobody watches. A retry begins a trace of its own, which leads back to the first try. */
export function startSpan(
  binding: MonitoringBinding,
  stage: string,
  trigger: Trigger = 'programmatic',
  retryOf?: TraceLink,
): Span | undefined {
  const { controller, parent } = binding;
  if (!controller.options || !binding.active()) return undefined;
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
  /** Null for none, also where the binding has one. */
  parent?: Span | null;
  related?: readonly Span[];
}

/** The same component, seen as one region of it, for as long as it reports to the same controller. */
export function regionBinding(
  binding: MonitoringBinding,
  region: string,
  { parent = binding.parent, related = binding.related }: RegionOptions = {},
): MonitoringBinding {
  const { controller } = binding;
  return {
    controller,
    active: () => binding.active() && binding.controller === controller,
    source: () => binding.source(region),
    dataScope: () => binding.dataScope(),
    contextGap: () => binding.contextGap(),
    parent: parent ?? undefined,
    related,
  };
}
