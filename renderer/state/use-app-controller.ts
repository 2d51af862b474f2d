/*
 * Ties one controller to the lifetime of a component. Mounting starts the controller's watch and
 * then the boot, and unmounting ends the watch and tells the boot to stop. Further effects follow
 * the state to guard the closing of the window, track page views and report the user's activity.
 */
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { startSettings } from '@renderer/platform/start-settings';
import { RendererTelemetry } from '@renderer/platform/telemetry/renderer-telemetry';
import { useObservable } from '@ui-base/state/use-observable';
import { useEffect, useState } from 'react';
import { AppController } from './app-controller';
import { bootApplication } from './boot-application';
import { watchUserActivity } from './user-activity';

/** Creates the window's controller and subscribes to its three stores. */
export function useAppController() {
  const [controller] = useState(() => new AppController(startSettings));
  const state = useObservable(controller);
  const activity = useObservable(controller.activity);
  const hub = useObservable(controller.hub);

  useEffect(() => {
    // The boot can't be cancelled while it waits, so it asks for this flag at certain steps and
    // returns early once it is false.
    let isOpen = true;
    const close = controller.watch();
    bootApplication(controller, () => isOpen);
    return () => {
      isOpen = false;
      close();
    };
  }, [controller]);

  useEffect(() => controller.leaving.watchClosing(), [controller]);

  const { booting, showOnboarding, route } = state;
  useEffect(() => {
    // Nothing is tracked during the splash or onboarding. The current page counts once both are
    // over, then each new route does.
    if (!booting && !showOnboarding) RendererTelemetry.track('page_view', { view: route });
  }, [booting, showOnboarding, route]);

  const { connected, mode } = state.snapshot;
  useEffect(() => {
    if (connected && mode === 'email') {
      // The returned function ends the watch when the connection drops or the mode changes. An
      // invalid session makes the controller read the connection again.
      return watchUserActivity(DesktopApi.workbench.reportActivity, controller.readConnection);
    }
  }, [controller, connected, mode]);

  return { controller, state, activity, hub };
}
