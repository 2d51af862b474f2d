import type { TaskService } from '@workspace-ui/tasks/task-model';
import type { TaskTracker, TrackedTask } from '@workspace-ui/tasks/task-tracker';
import { useEffect, useEffectEvent } from 'react';

/** The API through which a host reports the uploads that it tracks itself. */
export interface HostTaskTracking {
  /** Returns the key to pass to the other two methods. */
  track(task: TrackedTask): string;
  update: TaskTracker['update'];
  untrack(key: string): void;
}

// The host's tasks are never polled.
const NO_SERVICE: TaskService = { getTask: async () => ({ id: '', status: '' }) };

export function useHostUploadTracking(
  tracker: TaskTracker,
  onTaskTrackingChange?: (tracking?: HostTaskTracking) => void,
): void {
  const notifyHost = useEffectEvent((tracking?: HostTaskTracking) => onTaskTrackingChange?.(tracking));
  const isWanted = onTaskTrackingChange !== undefined;
  useEffect(() => {
    if (!isWanted) return;
    const source = tracker.source(['console-host-uploads'], NO_SERVICE);
    const release = tracker.retain(source);
    notifyHost({
      track: (task) => tracker.track(task, source, { origin: 'host' }),
      update: (key, patch) => tracker.update(key, patch),
      untrack: (key) => tracker.untrack(key),
    });
    return () => {
      notifyHost();
      release();
    };
  }, [tracker, isWanted]);
}
