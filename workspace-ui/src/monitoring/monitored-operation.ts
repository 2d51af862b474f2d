import type { FaultKind } from '@workspace-ui/client/fault';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { spansForData } from './data-spans';
import { bindingOf, clientWithin } from './instrument-client';
import { type MonitoringBinding, regionBinding, type Span, startSpan } from './span';
import type { FailureRecord, TraceLink, Trigger } from './telemetry';
import { traceLink } from './trace-snapshot';

/** Every monitored operation, with the component region in which it runs. */
const MonitoringEvents = {
  file_browser_directory_load: 'directory',
  file_browser_preview_load: 'preview',
  file_browser_search_find: 'search',
  file_browser_search_query: 'search',
  file_browser_search_grep: 'search',
  file_browser_search_glob: 'search',
  file_browser_wiki_dashboard_load: 'wiki-dashboard',
  file_browser_experience_dashboard_load: 'experience-dashboard',
  file_browser_experience_trajectory_load: 'trajectory',
  console_session_list_load: 'sessions',
  console_session_create: 'sessions',
  console_session_history_load: 'sessions',
  console_session_delete: 'sessions',
  scope_cascade_libraries_load: 'libraries',
  scope_cascade_spaces_load: 'spaces',
  scope_cascade_users_load: 'users',
  file_preview_content_prepare: 'content',
} as const;

export type OperationName = keyof typeof MonitoringEvents;

/** A load ends with a "ready" event, and a write with a "success" event. */
const readyEvent = (target: OperationName): string =>
  `${target}_${/^console_session_(create|delete)$/.test(target) ? 'success' : 'ready'}`;

export interface OperationOptions {
  /** The error of the run being retried. */
  retryError?: unknown;
  retryOf?: TraceLink;
  trigger?: Trigger;
}

/** One run of a registered operation. A newer run cancels it, and so does the end of its scope. */
export class MonitoredOperation {
  readonly #scope: AbortSignal | undefined;

  constructor(
    readonly target: OperationName,
    readonly span: Span,
    scope?: AbortSignal,
  ) {
    this.#scope = scope;
    scope?.addEventListener('abort', this.#leaveScope);
  }

  /** Returns a client whose requests are children of this operation. */
  client(client: KxClient): KxClient {
    return clientWithin(client, this.span);
  }

  ready(params: Record<string, unknown> = {}): void {
    this.#stopListening();
    if (this.span.finish()) this.span.emit(readyEvent(this.target), { ...params, ...this.span.ready() });
  }

  fail(error: unknown, kind?: FaultKind, signal?: AbortSignal): FailureRecord | undefined {
    this.#stopListening();
    const cause = this.span.controller.cause(error);
    if (cause && this.target === 'file_preview_content_prepare' && this.span.trigger !== 'retry') {
      this.span.history.link(traceLink(cause.snapshot, cause.trace.spanId, 'render-input'));
    }
    return this.span.fail(`${this.target}_fail`, error, kind, { signal });
  }

  cancel(): void {
    this.#stopListening();
    this.span.finish('cancelled', 'superseded');
  }

  #stopListening(): void {
    this.#scope?.removeEventListener('abort', this.#leaveScope);
  }

  readonly #leaveScope = () => {
    this.#stopListening();
    this.span.finish('cancelled', 'scope-change');
  };
}

/** Starts an operation. Returns undefined if monitoring is off or the scope has ended. */
export function beginMonitoredOperation(
  binding: MonitoringBinding | undefined,
  target: OperationName,
  scope?: AbortSignal,
  { retryError, retryOf, trigger }: OperationOptions = {},
): MonitoredOperation | undefined {
  if (!binding?.active() || scope?.aborted) return undefined;
  const earlier = binding.controller.cause(retryError);
  const firstTry =
    earlier?.stage === target ? traceLink(earlier.snapshot, earlier.trace.spanId, 'retry-of') : undefined;
  const region = regionBinding(binding, MonitoringEvents[target]);
  const span = startSpan(region, target, trigger, retryOf ?? firstTry);
  return span && new MonitoredOperation(target, span, scope);
}

/** Like `beginMonitoredOperation`, using the binding of a client. */
export function startMonitoredOperation(
  client: KxClient | undefined,
  target: OperationName,
  scope?: AbortSignal,
  options: OperationOptions = {},
): MonitoredOperation | undefined {
  const trigger = options.trigger ?? (options.retryError ? 'retry' : undefined);
  return beginMonitoredOperation(bindingOf(client), target, scope, { ...options, trigger });
}

/** Returns the operations that produced the data, so that the view showing it can mark them ready. */
export function monitoredOperationsAtStage(
  client: KxClient | undefined,
  data: readonly unknown[],
  target: OperationName,
): MonitoredOperation[] {
  const binding = bindingOf(client);
  const spans = binding ? spansForData(binding, data) : [];
  return spans
    .filter(({ node }) => node.stage === target)
    .map((span) => new MonitoredOperation(target, span));
}
