import type { KxClient } from '@workspace-ui/client/kx-client';
import { randomHexId } from '@workspace-ui/monitoring/hex-id';
import { bindingOf, clientWithin } from '@workspace-ui/monitoring/instrument-client';
import type { MonitoringController } from '@workspace-ui/monitoring/monitoring-controller';
import { type MonitoringBinding, regionBinding, type Span, startSpan } from '@workspace-ui/monitoring/span';
import type { TraceLink } from '@workspace-ui/monitoring/telemetry';
import { traceLink } from '@workspace-ui/monitoring/trace-snapshot';
import type { TaskService } from './task-model';

const REBUILD = Symbol('Quorindale.monitoring.service');

type BoundService = TaskService & { [REBUILD]?: (span: Span) => TaskService };

/** Makes a service's requests report as children of the calling span. */
export function bindServiceMonitoring(
  service: TaskService,
  client: KxClient,
  rebuild: (client: KxClient) => TaskService,
): TaskService {
  const within = (span: Span) => rebuild(bindingOf(client) ? clientWithin(client, span) : client);
  return Object.assign(service, { [REBUILD]: within });
}

function monitoredService(service: BoundService, span?: Span): TaskService {
  if (span && !service[REBUILD]) span.gap('opaque-host-service');
  return (span && service[REBUILD]?.(span)) ?? service;
}

type Trouble = 'protocol' | 'request';

interface Outage {
  id: string;
  start: number;
  failures: number;
  troubles: Set<Trouble>;
}

/** Reports the polling of one task: each kind of problem once, and the final outcome. */
export class TaskPollMonitor {
  readonly #binding: MonitoringBinding;
  #isSeenFromStart: boolean;
  #origin?: TraceLink;
  #controller: MonitoringController;
  #epoch: number;
  #taskRef = randomHexId(16);
  #attempt = 0;
  #outage?: Outage;

  constructor(binding: MonitoringBinding, startedBy?: Span) {
    this.#binding = binding;
    this.#controller = binding.controller;
    this.#epoch = binding.controller.epoch;
    this.#isSeenFromStart = binding.active() && binding.controller.options !== undefined;
    if (startedBy?.valid && startedBy.controller === binding.controller) {
      this.#origin = traceLink(startedBy.snapshot(), startedBy.node.spanId, 'background-task-of');
    }
  }

  /** Starts monitoring one poll. Returns undefined while monitoring is off. */
  begin(service: TaskService, signal: AbortSignal) {
    this.#resetIfStale();
    const binding = regionBinding(this.#binding, 'task-tracking', { parent: null });
    const span = signal.aborted ? undefined : startSpan(binding, 'task-query', 'background-poll');
    if (!span) return undefined;
    this.#attempt++;
    if (this.#origin) span.history.link(this.#origin);
    else if (!this.#isSeenFromStart) span.gap('started-before-enabled');
    signal.addEventListener('abort', () => span.finish('cancelled', 'scope-change'), { once: true });
    return {
      service: monitoredService(service, span),
      succeed: () => this.#succeed(span),
      fail: (error: unknown, trouble: Trouble) => this.#fail(span, error, trouble, signal),
    };
  }

  #succeed(span: Span): void {
    span.child('task-query-protocol').finish();
    const outage = this.#outage;
    if (!span.finish() || !outage) return;
    this.#outage = undefined;
    span.emit('task_poll_recovered', {
      ...span.ready(),
      ...this.#paramsOf(outage),
      consecutiveFailures: 0,
      outageDurationMs: Math.max(0, performance.now() - outage.start),
      failureCount: outage.failures,
      failedCategories: [...outage.troubles],
    });
  }

  #fail(span: Span, error: unknown, trouble: Trouble, signal: AbortSignal): void {
    if (!span.valid || signal.aborted) return;
    this.#outage ??= { id: randomHexId(16), start: performance.now(), failures: 0, troubles: new Set() };
    const outage = this.#outage;
    outage.failures++;
    if (trouble === 'protocol') span.child('task-query-protocol').finish('failed');
    if (outage.troubles.has(trouble)) {
      span.finish('failed');
      return;
    }
    outage.troubles.add(trouble);
    const params = { ...this.#paramsOf(outage), consecutiveFailures: outage.failures };
    const kind = trouble === 'protocol' ? 'protocol' : 'host-service';
    span.fail(`task_poll_${trouble}_fail`, error, kind, { params, signal });
  }

  #paramsOf({ id }: Outage) {
    return { taskRef: this.#taskRef, outageId: id, queryAttempt: this.#attempt };
  }

  /** Resets the reported state after monitoring was disabled or its controller changed. */
  #resetIfStale(): void {
    const { controller } = this.#binding;
    if (controller === this.#controller && controller.epoch === this.#epoch) return;
    this.#controller = controller;
    this.#epoch = controller.epoch;
    this.#taskRef = randomHexId(16);
    this.#attempt = 0;
    this.#isSeenFromStart = false;
    this.#origin = undefined;
    this.#outage = undefined;
  }
}
