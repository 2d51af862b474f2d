import type { ReportedEvent } from '../core/events';
import type { NormalizedError } from '../monitors/errors/normalize-error';
import type { HttpPayload } from '../monitors/http/http-report';

/** The recent error that most likely explains a blank screen. */
export interface AttributedError {
  type: string;
  message: string;
  timestamp: number;
}

/** The likeliest cause first. */
const PRECEDENCE = ['js_error', 'http', 'resource_error'];
const ATTRIBUTION_MS = 10_000;

/** Returns the error to blame after `event` was reported. */
export function attributeError(
  current: AttributedError | undefined,
  event: ReportedEvent,
): AttributedError | undefined {
  const recent = current && Date.now() - current.timestamp <= ATTRIBUTION_MS ? current : undefined;
  const message = errorMessageOf(event);
  const isOutranked = recent && PRECEDENCE.indexOf(recent.type) < PRECEDENCE.indexOf(event.ev_type);
  return message === undefined || isOutranked
    ? recent
    : { type: event.ev_type, message, timestamp: Date.now() };
}

function errorMessageOf({ ev_type, payload }: ReportedEvent): string | undefined {
  if (ev_type === 'js_error') return (payload.error as NormalizedError).message;
  if (ev_type === 'resource_error') return String(payload.url);
  const { request, response } = payload as HttpPayload;
  return ev_type === 'http' && response.status >= 400 ? request.url : undefined;
}
