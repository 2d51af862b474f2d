import type { HTMLAttributes } from 'react';
import type { ConsoleProps } from '../options/console-props';

type OwnProp = Exclude<keyof ConsoleProps, keyof HTMLAttributes<HTMLDivElement>>;

// A record, so that the compiler asks for every prop that is added.
const OWN_PROPS: Record<OwnProp, true> = {
  mode: true,
  modes: true,
  defaultMode: true,
  locale: true,
  scopeKey: true,
  commandHistoryKey: true,
  requestOptions: true,
  onModeChange: true,
  onOpenUri: true,
  conversation: true,
  chatOptions: true,
  command: true,
  taskService: true,
  commandOptions: true,
  quickCommands: true,
  taskNotices: true,
  hideCommandTaskNotifications: true,
  trackedTasks: true,
  onTaskTrackingChange: true,
  slots: true,
  labels: true,
};

/** Returns the props that are meant for the console's root element. */
export const rootAttributes = (props: ConsoleProps): HTMLAttributes<HTMLDivElement> =>
  Object.fromEntries(Object.entries(props).filter(([name]) => !(name in OWN_PROPS)));
