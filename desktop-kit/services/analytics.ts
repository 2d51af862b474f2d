export interface AnalyticsClient {
  /** May fail; callers log that and go on. */
  track(name: string, properties?: Record<string, unknown>): Promise<void>;
}

export const ANALYTICS_CLIENT = Symbol('analytics client');
