/*
 * Weighs monitoring events into three totals, satisfied, tolerating and frustrated, and derives a
 * rank from their shares. `add` sorts an event by type into an error, a duration or a metric.
 * Errors go straight to the frustrated total, while the other two are placed by `#weigh` against
 * the configured thresholds. `detail` keeps counts beside the weights, to show what the totals
 * came from.
 */
import type { ApdexConfig, ApdexLevels } from '../../config/browser-config';
import type { MonitoringEvent } from '../../core/events';
import type { HttpPayload } from '../http/http-report';

export interface ApdexDetail {
  /** Script errors, failed requests, resource errors and blank screens. */
  error_count: number[];
  /** Frustrating requests, resources and long tasks. */
  duration_count: number[];
  /** By metric and level, as in `lcp_2`. */
  perf_apdex: Record<string, number>;
}

/**
 * The levels are also indexes into `apdex` and into the configured `ApdexLevels`, so their values
 * must keep to that order.
 */
const SATISFIED = 0;
const TOLERATING = 1;
const FRUSTRATED = 2;

/** Sums up how the events of one page or one session felt to the user. */
export class ApdexScore {
  /** The weights of each level. */
  readonly apdex: [number, number, number] = [0, 0, 0];
  readonly detail: ApdexDetail = { error_count: [0, 0, 0, 0], duration_count: [0, 0, 0], perf_apdex: {} };
  readonly #config: ApdexConfig;

  constructor(config: ApdexConfig) {
    this.#config = config;
  }

  /**
   * Frustration is tested first and so wins if both thresholds are passed. With totals 6, 3, 1 and
   * thresholds of 0.3 for frustrating and 0.5 for satisfying, 0.1 fails the first test and 0.6
   * passes the second, giving 0. Without any weight the shares are NaN, and `!total` gives 0.
   */
  get rank(): number {
    const [satisfied, tolerating, frustrated] = this.apdex;
    const total = satisfied + tolerating + frustrated;
    if (frustrated / total > this.#config.frustrating_threshold) return FRUSTRATED;
    return !total || satisfied / total > this.#config.satisfying_threshold ? SATISFIED : TOLERATING;
  }

  add({ ev_type, payload }: MonitoringEvent): void {
    switch (ev_type) {
      case 'js_error':
        this.#addError(0);
        break;
      case 'http': {
        const { is_custom_error, status, timing } = (payload as HttpPayload).response;
        // A failed request counts as an error only, however long it took. One without a timing
        // entry adds nothing.
        if (is_custom_error || status >= 400) this.#addError(1);
        else this.#addDuration(0, (timing as PerformanceEntry | undefined)?.duration);
        break;
      }
      case 'resource_error':
        this.#addError(2);
        break;
      case 'blank_screen':
        this.#addError(3);
        break;
      case 'resource':
        this.#addDuration(1, payload.duration);
        break;
      case 'performance_longtask':
        for (const { duration } of payload.longtasks as PerformanceEntry[]) this.#addDuration(2, duration);
        break;
      case 'performance':
        if (payload.isSupport) this.#addMetric(String(payload.name), payload.value);
        break;
      case 'action':
        this.#addMetric('action', payload.duration);
    }
  }

  #addError(kind: number): void {
    // Without configured weights errors aren't even counted in `detail`.
    if (!this.#config.error_weight) return;
    this.apdex[FRUSTRATED] += this.#config.error_weight[kind] ?? 0;
    this.detail.error_count[kind]!++;
  }

  #addDuration(kind: number, duration: unknown): void {
    if (this.#weigh(this.#config.duration_apdex?.[kind], duration) === FRUSTRATED)
      this.detail.duration_count[kind]!++;
  }

  #addMetric(name: string, value: unknown): void {
    const level = this.#weigh(this.#config.perf_apdex?.[name], value);
    // Compared with undefined because `SATISFIED` is 0 and has to be counted too.
    if (level === undefined) return;
    const key = `${name}_${level}`;
    this.detail.perf_apdex[key] = (this.detail.perf_apdex[key] ?? 0) + 1;
  }

  /** Adds the weight of the value's level and returns that level. */
  #weigh(levels: ApdexLevels | undefined, value: unknown): number | undefined {
    if (!levels || typeof value !== 'number' || value <= 0) return undefined;
    // Only the first two thresholds matter, and a value equal to either is tolerating. With 2500
    // and 4000, 2400 gives 0, 2500 and 4000 give 1, and 4001 gives 2.
    const [satisfiedBelow = 0, frustratedAbove = 0] = levels.map(({ threshold }) => threshold);
    const level = value < satisfiedBelow ? SATISFIED : value > frustratedAbove ? FRUSTRATED : TOLERATING;
    this.apdex[level] += levels[level]?.weight ?? 0;
    return level;
  }
}
