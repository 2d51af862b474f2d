import type { KxClient } from '@workspace-ui/client/kx-client';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import type { TaskService } from './task-model';
import { createTaskTracker, type TaskTracker } from './task-tracker';

/** The task tracking shared by everything in one console. */
export interface ConsoleTasks {
  tracker: TaskTracker;
  /** The host's own service for querying tasks. */
  service?: TaskService;
  client: KxClient;
}

const ConsoleContext = createContext<ConsoleTasks | undefined>(undefined);

export const useConsoleContext = (): ConsoleTasks | undefined => useContext(ConsoleContext);

export interface ConsoleProviderProps {
  service?: TaskService;
  /** The caller must start this tracker. */
  tracker?: TaskTracker;
  children: ReactNode;
}

export function ConsoleProvider({ service, tracker: given, children }: ConsoleProviderProps) {
  const tracker = useTaskTracker(given);
  const client = useClientOrDefault();
  const tasks = useMemo(() => ({ tracker, service, client }), [tracker, service, client]);
  return <ConsoleContext value={tasks}>{children}</ConsoleContext>;
}

/** Returns the given tracker, or else one that runs while the component is mounted. */
export function useTaskTracker(given?: TaskTracker): TaskTracker {
  const [own] = useState(() => createTaskTracker());
  useEffect(() => (given ? undefined : own.start()), [given, own]);
  return given ?? own;
}
