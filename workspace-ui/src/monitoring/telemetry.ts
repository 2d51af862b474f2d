import type { Fault } from '@workspace-ui/client/fault';

/** The host's monitoring configuration. Without it, monitoring is off. */
export interface MonitoringOptions {
  /** The events to deliver; without a list, all of them. */
  events?: readonly string[];
  /** Without this, no response bodies or stacks are retained. */
  diagnostics?: { transform(raw: RawDiagnostics): unknown };
  onEvent(event: TelemetryEvent): unknown;
}

export interface RawDiagnostics {
  error?: unknown;
  message?: string;
  stack?: string;
  componentStack?: string | null;
  requestBody?: unknown;
  responseBody?: string;
}

export interface TelemetryEvent {
  schemaVersion: 1;
  libraryVersion: string;
  eventId: string;
  occurredAtUnixMs: number;
  name: string;
  source: EventSource;
  trace: EventTrace;
  params: Record<string, unknown>;
  diagnostics?: Record<string, unknown>;
}

export interface ComponentId {
  name: string;
  instanceId: string;
}

/** The component that an event is about, and its position in the tree. */
export interface EventSource {
  component: ComponentId & { region: string };
  module: ComponentId | null;
  /** From the outermost component to this one. */
  componentPath: readonly ComponentId[];
  /** The descendants whose failure brought the component down. */
  affectedComponents: readonly ComponentId[];
}

export interface EventTrace {
  traceId: string;
  spanId: string;
  parentSpanId: string | null;
  rootSpanId: string;
  attempt: number;
  sequence: number;
  trigger: Trigger;
}

export type Trigger =
  'programmatic' | 'retry' | 'render' | 'background-poll' | 'source-change' | 'dialog-open' | 'submit';

/** Why a trace doesn't show everything. */
export type Gap =
  'started-before-enabled' | 'disabled-scope' | 'capacity' | 'opaque-host-service' | 'shared-query-input';

export type SpanStatus = 'running' | 'ready' | 'failed' | 'cancelled';

export type EndReason =
  'user-cancel' | 'consumer-complete' | 'scope-change' | 'unmount' | 'superseded' | 'interrupted';

export interface RequestSummary {
  method: string;
  routeKey: string;
  requestAttemptId: string;
  requestId: string | null;
  httpStatus: number | null;
  nativeEventId?: string;
}

/** A span as it appears in a trace snapshot. */
export interface SpanNode {
  spanId: string;
  parentSpanId: string | null;
  stage: string;
  source: EventSource;
  status: SpanStatus;
  startOffsetMs: number | null;
  elapsedMs: number | null;
  attempt: number;
  endReason?: EndReason;
  request?: RequestSummary;
}

export type Relation = 'render-input' | 'retry-of' | 'background-task-of';

/** Links a trace to its cause in another trace. */
export interface TraceLink {
  traceId: string;
  spanId: string;
  relation: Relation;
  causalSummary: readonly SpanNode[];
}

export interface TraceSnapshot {
  traceId: string;
  rootSpanId: string;
  trigger: Trigger;
  spans: readonly SpanNode[];
  /** Ids of the spans that led here, from the root. */
  causalPath: readonly string[];
  coverage: 'complete' | 'partial';
  gaps: readonly Gap[];
  omittedSpanCount: number;
  omittedByStage: readonly { stage: string; count: number }[];
  links: readonly TraceLink[];
}

/** The record of a reported error, so that later reports of it refer to the first. */
export interface FailureRecord {
  incidentId: string;
  eventId: string;
  snapshot: TraceSnapshot;
  trace: Pick<EventTrace, 'traceId' | 'spanId' | 'trigger'>;
  stage: string;
  source: EventSource;
  /** The component instances that reported it as a render failure. */
  rendered: readonly string[];
  fault: Fault;
}
