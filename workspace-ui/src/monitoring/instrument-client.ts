/*
 * Wraps a client so that requests and streams run inside spans, while the raw client still does
 * the sending. A plain request has one span. A stream has one for connecting and, once it is
 * iterated, a child span for reading. A `RequestObservation` follows the request through both, and
 * its phase at the time of an error decides how the failure is classified. Errors are rethrown
 * after they are reported, so callers see the same outcome as without monitoring.
 */
import type { FaultKind } from '@workspace-ui/client/fault';
import type { ApiRequest, ClientStream, KxClient } from '@workspace-ui/client/kx-client';
import { observeRequest } from '@workspace-ui/client/request-observer';
import { inheritRegistration } from '@workspace-ui/client/scoped/scoped-client';
import { RequestObservation, type RequestPhase } from './request-observation';
import { type MonitoringBinding, regionBinding, type Span, startSpan } from './span';

const RAW_CLIENT = Symbol('Quorindale.raw-client');
const MONITORING = Symbol('Quorindale.monitoring');

type InstrumentedClient = KxClient & { [RAW_CLIENT]?: KxClient; [MONITORING]?: MonitoringBinding };

export const rawClientOf = (client: InstrumentedClient): KxClient => client[RAW_CLIENT] ?? client;

/** Returns the monitoring binding of a client, if it has one. */
export const bindingOf = (client?: InstrumentedClient): MonitoringBinding | undefined => client?.[MONITORING];

/**
 * Wraps a client so that each request is a span of the binding. With monitoring off, calls pass straight
 * through.
 */
export function instrumentClient(client: KxClient, binding: MonitoringBinding): KxClient {
  // Unwrapping first keeps a client from being wrapped twice: instrumenting an instrumented client
  // replaces its binding, and a request isn't counted under both.
  const raw = rawClientOf(client);

  const watch = async <T>(request: ApiRequest, send: (request: ApiRequest) => Promise<T>): Promise<T> => {
    const span = startSpan(binding, 'client-request');
    if (!span) return send(request);
    const seen = observe(span, request);
    const { responseType = 'json' } = request;
    try {
      const result = await send(observeRequest(request, seen));
      const { httpStatus } = seen.summary;
      // A result can still arrive after the signal was aborted. The span then ends as cancelled
      // without a success event, but the caller gets the result.
      if (seen.signal?.aborted) span.finish('cancelled', 'user-cancel');
      else if (span.finish()) {
        span.emit('client_request_success', { ...span.ready(), ...seen.summary, responseType, httpStatus });
      }
      return result;
    } catch (error) {
      const params = { ...seen.summary, responseType, phase: seen.phase };
      const { signal, raw: bodies } = seen;
      // The phase is read after the error, so it tells how far the request got. A failure in
      // 'read-body' is a 'response-read' fault, while 'send' has no entry in the table and passes
      // undefined as the kind.
      span.fail('client_request_fail', error, KIND_OF_PHASE[seen.phase], { params, signal, raw: bodies });
      throw error;
    }
  };

  return inheritRegistration(raw, {
    baseURL: raw.baseURL,
    request: (request) => watch(request, (sent) => raw.request(sent)),
    requestEnvelope: (request) => watch(request, (sent) => raw.requestEnvelope(sent)),
    stream: (request) => watchStream(raw, request, binding),
    [RAW_CLIENT]: raw,
    [MONITORING]: binding,
  } as KxClient);
}

/** Returns a client whose requests are children of this span. */
export function clientWithin(client: KxClient, span: Span): KxClient {
  // The new binding keeps the region of the span's own component and changes the parent, so that
  // requests are nested under this span.
  const { region } = span.node.source.component;
  return instrumentClient(client, regionBinding(span.binding, region, { parent: span }));
}

const KIND_OF_PHASE: Partial<Record<RequestPhase, FaultKind>> = {
  'resolve-config': 'configuration',
  'read-body': 'response-read',
};

function observe(span: Span, request: ApiRequest): RequestObservation {
  const seen = new RequestObservation(request, span.controller.options?.diagnostics !== undefined);
  // The node holds the summary object itself, not a copy, so details filled in later also show on
  // the span.
  span.node.request = seen.summary;
  return seen;
}

async function watchStream(
  raw: KxClient,
  request: ApiRequest,
  binding: MonitoringBinding,
): Promise<ClientStream> {
  const span = startSpan(binding, 'client-stream-connect');
  if (!span) return raw.stream(request);
  const seen = observe(span, request);
  try {
    const stream = await raw.stream(observeRequest(request, seen));
    if (seen.signal?.aborted) span.finish('cancelled', 'user-cancel');
    else if (span.finish()) span.emit('client_stream_connect_ready', { ...span.ready(), ...seen.summary });
    // The generator's body doesn't run until the first event is asked for, so time between
    // connecting and reading isn't part of the read span.
    return { abort: () => stream.abort(), [Symbol.asyncIterator]: () => watchReading(stream, span, seen) };
  } catch (error) {
    // While connecting, 'read-body' means that the response is being validated, so it becomes a
    // 'protocol' fault here and not 'response-read' as for plain requests.
    const [phase, kind] = CONNECT_PHASES[seen.phase];
    const { summary, signal, raw: bodies } = seen;
    span.fail('client_stream_connect_fail', error, kind, {
      params: { ...summary, phase },
      signal,
      raw: bodies,
    });
    throw error;
  }
}

const CONNECT_PHASES: Record<RequestPhase, [phase: string, kind: FaultKind]> = {
  'resolve-config': ['resolve-config', 'configuration'],
  send: ['send', 'network'],
  'read-body': ['validate-response', 'protocol'],
  'business-envelope': ['validate-response', 'protocol'],
};

async function* watchReading(stream: ClientStream, connected: Span, seen: RequestObservation) {
  // If the connecting span is no longer valid when reading starts, the events are passed on
  // without a read span.
  const span = connected.valid ? connected.child('client-stream-read') : undefined;
  const { summary, signal } = seen;
  if (span) span.node.request = summary;
  let frameCount = 0;
  try {
    for await (const event of stream) {
      frameCount++;
      // Each id replaces the one before, so the summary ends up with the last id received. Events
      // without an id leave it as it is.
      if (event.id !== undefined) summary.nativeEventId = event.id;
      yield event;
    }
    // A stream that ends after an abort isn't complete: the span stays open here, and the finally
    // block ends it as 'user-cancel'.
    if (!signal?.aborted && span?.finish()) {
      const { bytesRead } = seen;
      span.emit('client_stream_read_complete', { ...span.ready(), ...summary, frameCount, bytesRead });
    }
  } catch (error) {
    span?.fail('client_stream_read_fail', error, 'response-read', { params: { ...summary }, signal });
    throw error;
  } finally {
    // The consumer stopped before the end of the stream.
    span?.finish('cancelled', signal?.aborted ? 'user-cancel' : 'consumer-complete');
  }
}
