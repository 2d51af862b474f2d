import type { TaskService } from '@workspace-ui/tasks/task-model';
import type { TaskTracker, TrackedTask } from '@workspace-ui/tasks/task-tracker';
import { useEffect, useEffectEvent } from 'react';

/** With this a host reports the uploads that it follows itself. */
export interface HostTaskTracking {
  /** The key for the other two. */
  track(task: TrackedTask): string;
  update: TaskTracker['update'];
  untrack(key: string): void;
}

// Tasks of the host are never asked about.
const NO_SERVICE: TaskService = { getTask: async () => ({ id: '', status: '' }) };

export function useHostUploadTracking(
  tracker: TaskTracker,
  onTaskTrackingChange?: (tracking?: HostTaskTracking) => void,
): void {
  const tell = useEffectEvent((tracking?: HostTaskTracking) => onTaskTrackingChange?.(tracking));
  const isWanted = onTaskTrackingChange !== undefined;
  useEffect(() => {
    if (!isWanted) return;
    const source = tracker.source(['console-host-uploads'], NO_SERVICE);
    const release = tracker.retain(source);
    tell({
      track: (task) => tracker.track(task, source, { origin: 'host' }),
      update: (key, patch) => tracker.update(key, patch),
      untrack: (key) => tracker.untrack(key),
    });
    return () => {
      tell();
      release();
    };
  }, [tracker, isWanted]);
}
