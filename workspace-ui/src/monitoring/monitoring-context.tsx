/*
 * Hands monitoring down the React tree in three contexts: the controller with its enabled flag,
 * the current frame, and the flow that tells which spans produced the displayed data. A
 * `MonitoringProvider` configures its own controller but publishes the enclosing one when it
 * inherits. A `MonitoringFlowProvider` likewise falls back to the enclosing flow when it is given
 * none.
 */
import { createContext, type ReactNode, useContext, useInsertionEffect, useMemo, useState } from 'react';
import type { MonitoredOperation } from './monitored-operation';
import { MonitoringController } from './monitoring-controller';
import type { MonitoringFlow, MonitoringFrame } from './monitoring-frame';
import type { Span } from './span';
import type { MonitoringOptions } from './telemetry';

interface Monitoring {
  controller?: MonitoringController;
  enabled: boolean;
}

const MonitoringContext = createContext<Monitoring>({ enabled: false });
export const FrameContext = createContext<MonitoringFrame | undefined>(undefined);
const FlowContext = createContext<MonitoringFlow | undefined>(undefined);

export const useMonitoringEnabled = (): boolean => useContext(MonitoringContext).enabled;
export const useMonitoringController = (): MonitoringController | undefined =>
  useContext(MonitoringContext).controller;
export const useMonitoringFrame = (): MonitoringFrame | undefined => useContext(FrameContext);
export const useMonitoringFlow = (): MonitoringFlow | undefined => useContext(FlowContext);

export interface MonitoringProviderProps {
  /** If omitted, the enclosing provider's options apply. False disables monitoring for the children. */
  monitoring?: MonitoringOptions | false;
  children: ReactNode;
}

export function MonitoringProvider({ monitoring, children }: MonitoringProviderProps) {
  const enclosing = useContext(MonitoringContext);
  const [controller] = useState(() => new MonitoringController());
  // False is not undefined, so it never inherits: the children get this provider's own controller,
  // which is left unconfigured.
  const isInherited = monitoring === undefined && enclosing.controller !== undefined;
  // An empty `events` list turns monitoring off, while leaving the list out keeps it on.
  const options = monitoring && monitoring.events?.length !== 0 ? monitoring : undefined;
  // Configure before the children's effects, which may report immediately.
  useInsertionEffect(() => controller.configure(options), [controller, options]);
  // Kept apart from the effect above so that the cleanup runs on unmount and not at every change
  // of options, which would switch the controller off in between.
  useInsertionEffect(() => () => controller.configure(undefined), [controller]);
  // Depends on the identity of the options: a new object with equal contents configures the
  // controller again and renders the context's consumers again.
  const own = useMemo(() => ({ controller, enabled: options !== undefined }), [controller, options]);
  return <MonitoringContext value={isInherited ? enclosing : own}>{children}</MonitoringContext>;
}

export interface MonitoringFlowProviderProps {
  operation?: MonitoredOperation | readonly MonitoredOperation[];
  spans?: readonly Span[];
  /** True when the data comes from a shared query that wasn't observed here. */
  unobservedInput?: boolean;
  children: ReactNode;
}

/** Provides the operation whose result the children display. */
export function MonitoringFlowProvider({
  operation,
  spans,
  unobservedInput,
  children,
}: MonitoringFlowProviderProps) {
  const enclosing = useMonitoringFlow();
  const flow = useMemo(() => flowOf(operation, spans, unobservedInput), [operation, spans, unobservedInput]);
  return <FlowContext value={flow ?? enclosing}>{children}</FlowContext>;
}

function flowOf(
  operation: MonitoringFlowProviderProps['operation'],
  spans: readonly Span[] | undefined,
  unobservedInput = false,
): MonitoringFlow | undefined {
  // The order sets the precedence: unobserved input hides the spans, and spans hide the operation.
  // An empty `spans` array still makes a flow, so it replaces the enclosing one.
  if (unobservedInput) return { spans: [], gap: 'shared-query-input' };
  if (spans) return { spans };
  if (!operation) return undefined;
  // Tells a single operation from an array, which has no `span` property. For an array, the flow
  // carries the spans but no `operation`.
  return 'span' in operation
    ? { operation, spans: [operation.span] }
    : { spans: operation.map(({ span }) => span) };
}
