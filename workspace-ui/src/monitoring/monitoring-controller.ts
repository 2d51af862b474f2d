import { copyOf, sanitizeDiagnostics } from './diagnostics';
import { randomHexId } from './hex-id';
import type { Span } from './span';
import type {
  EventSource,
  EventTrace,
  FailureRecord,
  MonitoringOptions,
  RawDiagnostics,
  TelemetryEvent,
} from './telemetry';

declare const __KX_UI_VERSION__: unknown;

/** The package version, which the host's build may define. */
const UI_LIBRARY_VERSION = typeof __KX_UI_VERSION__ === 'string' ? __KX_UI_VERSION__ : '0.4.0';

const PRUNE_EVERY = 64;

export interface TelemetryDraft {
  name: string;
  source: EventSource;
  trace: EventTrace;
  params: Record<string, unknown>;
  raw?: RawDiagnostics;
  occurredAt?: number;
}

/** Monitors everything below one provider. Disabling it releases all state and invalidates earlier spans. */
export class MonitoringController {
  options?: MonitoringOptions;
  /** Incremented each time monitoring is disabled. */
  epoch = 0;
  #causes = new WeakMap<object, FailureRecord>();
  #attempts = new Map<string, number>();
  #releases = new Map<() => void, string>();
  #roots: WeakRef<Span>[] = [];

  configure(options: MonitoringOptions | undefined): void {
    this.options = options?.events?.length === 0 ? undefined : options;
    if (this.options) return;
    this.epoch++;
    for (const root of this.#livingRoots()) root.dispose();
    for (const release of [...this.#releases.keys()]) release();
    this.#roots = [];
    this.#releases.clear();
    this.#attempts.clear();
    this.#causes = new WeakMap();
  }

  /** Returns the event's id, even if the host filters the event out, or undefined while monitoring is off. */
  emit({ raw, occurredAt = Date.now(), ...event }: TelemetryDraft): string | undefined {
    const { options } = this;
    if (!options) return undefined;
    const eventId = randomHexId(16);
    if (options.events && !options.events.includes(event.name)) return eventId;
    const draft: TelemetryEvent = {
      schemaVersion: 1,
      libraryVersion: UI_LIBRARY_VERSION,
      eventId,
      occurredAtUnixMs: occurredAt,
      ...event,
      diagnostics: raw && options.diagnostics && sanitizeDiagnostics(options.diagnostics, raw),
    };
    const deliver = async () => options.onEvent(copyOf(draft));
    if (this.options === options) deliver().catch(() => {});
    return eventId;
  }

  nextAttempt(sourceId: string, stage: string): number {
    const key = `${sourceId} ${stage}`;
    const attempt = (this.#attempts.get(key) ?? 0) + 1;
    this.#attempts.set(key, attempt);
    return attempt;
  }

  /**
   * Registers a callback to run once when the source unmounts or monitoring is disabled. Returns a function
   * that unregisters it.
   */
  retain(release: () => void, sourceId: string): () => void {
    this.#releases.set(release, sourceId);
    return () => this.#releases.delete(release);
  }

  /** Ends an unmounted component's traces, and its running spans in other traces. */
  releaseSource(sourceId: string): void {
    for (const root of this.#livingRoots()) {
      if (root.node.source.component.instanceId === sourceId) root.dispose();
      else root.history.cancelSource(sourceId);
    }
    for (const [release, owner] of [...this.#releases]) {
      if (owner !== sourceId) continue;
      this.#releases.delete(release);
      release();
    }
  }

  observeRoot(root: Span): void {
    this.#roots.push(new WeakRef(root));
    if (this.#roots.length % PRUNE_EVERY === 0)
      this.#roots = this.#livingRoots().map((span) => new WeakRef(span));
  }

  /** Returns the earlier report of this same error object. */
  cause(error: unknown): FailureRecord | undefined {
    return error instanceof Object ? this.#causes.get(error) : undefined;
  }

  remember(error: unknown, record: FailureRecord): void {
    if (error instanceof Object) this.#causes.set(error, record);
  }

  #livingRoots(): Span[] {
    return this.#roots.flatMap((reference) => reference.deref() ?? []);
  }
}
