/*
 * Gives each instance of a wrapped component its own frame, which descendants find through
 * context. On each commit the frame receives the current controller, ancestor, flow and input
 * spans, and the trap around the content passes render errors to it. Unmounting disposes of it.
 */
import { type ComponentType, useContext, useInsertionEffect, useState } from 'react';
import { spansForData } from './data-spans';
import { LoadErrorTrap } from './load-error-trap';
import {
  FrameContext,
  MonitoringFlowProvider,
  useMonitoringController,
  useMonitoringEnabled,
  useMonitoringFlow,
} from './monitoring-context';
import { MonitoringController } from './monitoring-controller';
import { MonitoringFrame } from './monitoring-frame';
import type { Span } from './span';

/** The controller used outside any provider. It is never enabled. */
const DISABLED_CONTROLLER = new MonitoringController();

const NO_SPANS: readonly Span[] = [];

/** Wraps a component so that it reports its operations and failures under this name. */
export function withMonitoring<P extends object>(Content: ComponentType<P>, name: string): ComponentType<P> {
  function Monitored(props: P) {
    const controller = useMonitoringController() ?? DISABLED_CONTROLLER;
    const enabled = useMonitoringEnabled();
    const ancestor = useContext(FrameContext);
    const flow = useMonitoringFlow();
    const [frame] = useState(() => new MonitoringFrame(name, controller));
    // Props are matched to spans only through an ancestor frame with the same controller.
    const isInputKnown = enabled && !frame.isModuleRoot && ancestor?.controller === controller;
    // The spans found for the prop values become the flow for the content. If there are none,
    // `undefined` is passed instead, except at a module root, which passes its empty list.
    const inputs = isInputKnown ? spansForData(ancestor, Object.values(props)) : NO_SPANS;
    // Insertion effects come before all others, also before those of the content.
    useInsertionEffect(() => frame.enter({ controller, ancestor, enabled, flow, inputs }));
    // Kept apart from the effect above, which runs on every commit, so that disposal waits for the
    // unmount.
    useInsertionEffect(() => () => frame.dispose(), [frame]);
    return (
      <FrameContext value={frame}>
        <MonitoringFlowProvider spans={inputs.length || frame.isModuleRoot ? inputs : undefined}>
          <LoadErrorTrap
            caught={(error, info) => frame.renderError(error, info.componentStack, undefined, flow)}
          >
            <Content {...props} />
          </LoadErrorTrap>
        </MonitoringFlowProvider>
      </FrameContext>
    );
  }
  Monitored.displayName = name;
  return Monitored;
}
