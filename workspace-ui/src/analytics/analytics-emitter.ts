export interface AnalyticsEvent {
  name: string;
  params: Record<string, unknown>;
  /** Unique to each reporting component. */
  instanceId: string;
}

export interface AnalyticsOptions {
  /** The full names to report; without a list, all of them. */
  events?: readonly string[];
  onEvent(event: AnalyticsEvent): unknown;
}

export interface AnalyticsEmitter {
  enabled(name: string): boolean;
  emit(name: string, params?: () => Record<string, unknown>): void;
}

const PREFIX = 'quorindale_';

/** Creates an emitter that never throws to its caller. `instance` retains its id when the options change. */
export function createAnalyticsEmitter(
  { events, onEvent }: AnalyticsOptions,
  instance: { id?: string },
): AnalyticsEmitter {
  const enabled = (name: string) => !events || events.includes(PREFIX + name);
  const report = async (name: string, params: () => Record<string, unknown>) => {
    instance.id ??= crypto.randomUUID();
    await onEvent({ name: PREFIX + name, params: params(), instanceId: instance.id });
  };
  return {
    enabled,
    emit(name, params = () => ({})) {
      if (enabled(name)) report(name, params).catch(() => {});
    },
  };
}
