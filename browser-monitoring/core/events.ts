export const SDK_NAME = 'SDK_GANTREL_WEB';
export const SDK_VERSION = '1.16.9';

export type Fields = Record<string, unknown>;

export interface ReportedEvent {
  ev_type: string;
  payload: Fields;
  /** Ends up in `common`. */
  extra?: Fields;
  /** Wins over `extra`: the state of the page when the reported thing happened. */
  overrides?: Fields;
}

/** An event as the service receives it. */
export interface MonitoringEvent {
  ev_type: string;
  payload: Fields;
  common: Fields;
}

export const browserBuilder = {
  build: ({ ev_type, payload, extra, overrides }: ReportedEvent): MonitoringEvent => ({
    ev_type,
    payload,
    common: { ...extra, ...overrides },
  }),
};

export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof RegExp);

export function textForm(value: unknown): string {
  if (typeof value === 'string') return value;
  try {
    return JSON.stringify(value);
  } catch (error) {
    return `[FAILED_TO_STRINGIFY]:${error}`;
  }
}
