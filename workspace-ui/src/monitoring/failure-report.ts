/*
 * Turns an error on a span into one event and a `FailureRecord`, which the controller remembers by
 * error. When the same error later fails another span, `causeOf` looks up that record and decides
 * whether the new failure merely passes it on. If so, the new event keeps the incident id, starts
 * from the earlier fault and is marked as a propagation; otherwise it is an origin with a new id.
 * The span's source, links and times are adjusted before its snapshot is taken, because the event
 * and the record both carry that snapshot.
 */
import { isAbortedRequest } from '@workspace-ui/client/aborted-request';
import { classifyFault, type Fault, FaultCodes, type FaultKind } from '@workspace-ui/client/fault';
import { randomHexId } from './hex-id';
import type { Span } from './span';
import type { ComponentId, FailureRecord, RawDiagnostics } from './telemetry';
import { traceLink } from './trace-snapshot';

const MAX_RENDERED = 32;

export interface ReportedFailure {
  params?: Record<string, unknown>;
  signal?: AbortSignal;
  raw?: RawDiagnostics;
}

/** Ends the span and reports the failure to the host. An error that is reported again stays one incident. */
export function reportFailure(
  span: Span,
  name: string,
  error: unknown,
  kind: FaultKind = 'unknown',
  { params, signal, raw }: ReportedFailure = {},
): FailureRecord | undefined {
  // A cancelled request is no failure: its span ends as cancelled, and nothing is emitted or
  // remembered.
  if (isAbortedRequest(error, signal)) {
    span.finish('cancelled', 'user-cancel');
    return undefined;
  }
  if (!span.finish('failed')) return undefined;
  const isRender = span.node.stage === 'render';
  const cause = causeOf(span, error, isRender);
  // Has to come before `snapshot()`, so that the affected components and the link are already set
  // on the span.
  if (cause) attribute(span, cause);

  const fault = faultForEvent(name, error, kind, cause?.fault);
  // A render failure is reported without times. The event below reads `elapsedMs` from the node,
  // so it gets null as well.
  if (isRender) Object.assign(span.node, { elapsedMs: null, startOffsetMs: null });
  const incidentId = cause?.incidentId ?? randomHexId(16);
  const snapshot = span.snapshot();
  const eventId = span.emit(
    name,
    {
      ...fault,
      observedAt: observedAt(name, fault.errorKind),
      incidentId,
      faultRole: cause ? 'propagation' : 'origin',
      causeEventId: cause?.eventId ?? null,
      elapsedMs: span.node.elapsedMs,
      traceSnapshot: snapshot,
      ...params,
    },
    { error, ...(error instanceof Error && { message: error.message, stack: error.stack }), ...raw },
  );
  if (!eventId) return undefined;
  const { source, stage, spanId } = span.node;
  // Render failures add their component to the list inherited from the cause, which lets `causeOf`
  // recognise a component that has already failed with this error. The cap drops the oldest ids:
  // of 33, the last 32 stay.
  const rendered = [...(cause?.rendered ?? []), ...(isRender ? [source.component.instanceId] : [])];
  const record: FailureRecord = {
    incidentId,
    eventId,
    snapshot,
    trace: { traceId: span.traceId, spanId, trigger: span.trigger },
    stage,
    source,
    rendered: rendered.slice(-MAX_RENDERED),
    fault,
  };
  span.controller.remember(error, record);
  return record;
}

/** Returns the earlier report of this error, if this one only propagates it. */
function causeOf(span: Span, error: unknown, isRender: boolean): FailureRecord | undefined {
  const cause = span.controller.cause(error);
  if (!cause) return undefined;
  const { component, componentPath } = span.node.source;
  const wasRenderedHere = isRender && cause.rendered.includes(component.instanceId);
  const isAbove = isPrefix(componentPath, cause.source.componentPath);
  const isSameTrace = cause.trace.traceId === span.traceId;
  // The error counts as passed on within one trace if either component is an ancestor of the other
  // or they are the same. Across traces, it takes a render failure at or above the cause's
  // component, or an existing 'render-input' link to the cause's span.
  const isPassedOn =
    (isSameTrace && (isAbove || isPrefix(cause.source.componentPath, componentPath))) ||
    (isRender && isAbove) ||
    span.history.links.some((link) => link.relation === 'render-input' && link.spanId === cause.trace.spanId);
  return isPassedOn && !wasRenderedHere ? cause : undefined;
}

function attribute(span: Span, cause: FailureRecord): void {
  const { source } = span.node;
  const causePath = cause.source.componentPath;
  // The affected components are those below this one on the way down to the cause. For paths [A,
  // B] and [A, B, C, D], they are [C, D].
  const affectedComponents = isPrefix(source.componentPath, causePath)
    ? causePath.slice(source.componentPath.length)
    : [];
  span.node.source = { ...source, affectedComponents };
  if (cause.trace.traceId !== span.traceId) {
    span.history.link(traceLink(cause.snapshot, cause.trace.spanId, 'render-input'));
  }
}

const isPrefix = (short: readonly ComponentId[], long: readonly ComponentId[]): boolean =>
  short.every(({ instanceId }, i) => long[i]?.instanceId === instanceId);

const LAZY_VIEW = /^(file_preview_(viewer|editor)|halvet_bot_(composer|message_list|interaction))_load_fail$/;

/** Some events override the error's own classification. */
export function faultForEvent(name: string, error: unknown, kind: FaultKind, causeFault?: Fault): Fault {
  const of = (errorKind: FaultKind, code: string = FaultCodes[errorKind]): Fault => ({ errorKind, code });
  if (name.endsWith('_render_error')) return of('render');
  if (name === 'console_chat_history_save_fail') return of(kind === 'host-service' ? kind : 'storage');
  if (name === 'task_poll_protocol_fail') return of('protocol', 'TASK_RESPONSE_INVALID');

  // The earlier fault wins over classifying the error again, so a propagated failure keeps its
  // kind unless a rule on the event's name changes it.
  const fault = causeFault ?? classifyFault(error, kind);
  const { errorKind } = fault;
  if (errorKind === 'protocol' && /^(file_browser|console_session)_/.test(name)) {
    return of('protocol', 'DATA_RESPONSE_INVALID');
  }
  if (LAZY_VIEW.test(name) && !['resource-load', 'configuration', 'unknown'].includes(errorKind)) {
    return of('unknown');
  }
  const isRequest = [
    'network',
    'http',
    'business',
    'configuration',
    'response-read',
    'host-service',
    'unknown',
  ];
  if (name === 'task_poll_request_fail' && !isRequest.includes(errorKind)) return of('host-service');
  return fault;
}

/**
 * The kind is checked before the name, so an image preview that fails with an 'http' fault gives
 * 'upstream-response', not 'browser'.
 */
function observedAt(name: string, kind: FaultKind): string {
  if (kind === 'host-service') return 'host-service';
  if (kind === 'http' || kind === 'business') return 'upstream-response';
  return /^file_preview_(image|video)_/.test(name) ? 'browser' : 'library-boundary';
}
