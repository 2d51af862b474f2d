import { monitorOptions } from '../../config/browser-config';
import type { Client } from '../../core/client-types';
import type { Fields } from '../../core/events';
import { onEvent } from '../../subjects/page-subjects';
import { normalizeError } from './normalize-error';

export const JS_ERROR_DEFAULTS = { onerror: true, onunhandledrejection: true };

/** Reports uncaught errors and unhandled rejections, and provides `captureException` for caught ones. */
export function JsErrorMonitor(client: Client): void {
  const options = monitorOptions(client.config()!, 'jsError', JS_ERROR_DEFAULTS);
  const captureException = (thrown: unknown, extra: Fields = {}) => {
    const error = normalizeError(thrown);
    if (error) client.report({ ev_type: 'js_error', payload: { error, breadcrumbs: [], extra } });
  };
  // The error of an element that failed to load is a plain event, and the resource error monitor's.
  const onError = (event: Event) => event instanceof ErrorEvent && captureException(event);

  client.destroyAgent.set('jsError', 'js_error', [
    ...(options?.onerror ? [onEvent(window, 'error', onError)] : []),
    ...(options?.onunhandledrejection ? [onEvent(window, 'unhandledrejection', captureException)] : []),
  ]);
  client.provide('captureException', captureException);
}
