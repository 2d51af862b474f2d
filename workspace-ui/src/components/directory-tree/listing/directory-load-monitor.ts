/*
 * Links the result of a shared directory query to monitored operations. While a fetch runs,
 * `update` remembers when it was first seen; once it has ended, `update` returns the operations
 * attached to the query, or creates one if the fetch has not been reported for this client. The
 * state between calls is that start and the operation created here, so `update` must see the
 * fetching phase as well as the result.
 */
import type { KxClient } from '@workspace-ui/client/kx-client';
import { attachSpansToData, spansForData } from '@workspace-ui/monitoring/data-spans';
import { bindingOf } from '@workspace-ui/monitoring/instrument-client';
import {
  MonitoredOperation,
  type OperationName,
  startMonitoredOperation,
} from '@workspace-ui/monitoring/monitored-operation';

interface FetchResult {
  isFetching: boolean;
  data: unknown;
  error: unknown;
}

const NONE: readonly MonitoredOperation[] = [];

/** Finds the operations behind one shared query, and reports the fetches that another view made for it. */
export class DirectoryLoadMonitor {
  #started: { at: number; epoch: number } | undefined;
  #own: MonitoredOperation | undefined;

  constructor(
    readonly client: KxClient,
    readonly name: OperationName,
  ) {}

  /** Takes the query's latest result, and returns the operations that produced it. */
  update(query: object, result: FetchResult): readonly MonitoredOperation[] {
    const binding = bindingOf(this.client);
    if (!binding?.active()) return NONE;
    const { epoch } = binding.controller;
    const attached = spansForData(binding, [query])
      .filter(({ node }) => node.stage === this.name)
      .map((span) => new MonitoredOperation(this.name, span));
    const started = this.#started;
    if (result.isFetching) {
      // Repeated updates during one fetch keep the first time.
      this.#started ??= { at: performance.now(), epoch };
      this.#own = undefined;
    } else {
      this.#started = undefined;
      // An error counts as reported if the controller knows its cause. A success does if an
      // attached span is still running, or if there is no data to attach one to.
      const isReported = result.error
        ? binding.controller.cause(result.error) !== undefined
        : !result.data || attached.some(({ span }) => span.node.status === 'running');
      // `#started` was cleared above, so a fetch is reported at most once. One that began in
      // another epoch is left out.
      if (started?.epoch === epoch && !isReported) this.#reportSharedFetch(started.at, result);
    }
    return this.#own?.span.available ? [this.#own] : attached;
  }

  stop(): readonly MonitoredOperation[] {
    this.#started = undefined;
    return NONE;
  }

  #reportSharedFetch(start: number, { data, error }: FetchResult): void {
    const operation = startMonitoredOperation(this.client, this.name);
    if (!operation) return;
    operation.span.gap('shared-query-input');
    // The operation is created after the fetch has ended, so it is given the remembered start
    // time.
    operation.span.timing(start);
    if (error) {
      operation.fail(error);
    } else {
      this.#own = operation;
      attachSpansToData(operation.span.binding, data, [operation.span]);
    }
  }
}
