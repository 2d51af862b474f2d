/*
 * Mirrors a host's task list into the console's tracker. One effect holds the source while tracker
 * and service stay the same. The other compares the list with the keys kept in `owner`, then
 * tracks what is new and untracks what has gone. Without a tracker in the context, neither does
 * anything.
 */
import { useConsoleContext } from '@workspace-ui/tasks/console-context';
import { InvalidTaskResponseError, type TaskService } from '@workspace-ui/tasks/task-model';
import type { TrackedTask } from '@workspace-ui/tasks/task-tracker';
import { useEffect, useMemo } from 'react';

/** Only the host's own service knows its tasks. */
const NO_SERVICE: TaskService = { getTask: () => Promise.reject(new InvalidTaskResponseError()) };

/** Follows the host's tasks for as long as they are in its list. */
export function useHostTaskTracking(tasks: readonly TrackedTask[] | undefined): void {
  const { tracker, service } = useConsoleContext() ?? {};
  const owner = useMemo(() => {
    if (!tracker) return undefined;
    const source = tracker.source(['console-host-tasks', service], service ?? NO_SERVICE);
    return { tracker, source, keys: new Map<string, string>() };
  }, [tracker, service]);

  useEffect(() => {
    if (!owner) return;
    const release = owner.tracker.retain(owner.source);
    // Emptying the map matters if the effects run again with the same owner: a leftover id would
    // look tracked and be skipped.
    return () => {
      for (const key of owner.keys.values()) owner.tracker.untrack(key, owner);
      owner.keys.clear();
      release();
    };
  }, [owner]);

  useEffect(() => {
    if (!owner) return;
    const { tracker, source, keys } = owner;
    for (const task of tasks ?? []) {
      if (!keys.has(task.id)) keys.set(task.id, tracker.track(task, source, { origin: 'tool', owner }));
    }
    for (const [id, key] of keys) {
      if (tasks?.some((task) => task.id === id)) continue;
      tracker.untrack(key, owner);
      keys.delete(id);
    }
  }, [owner, tasks]);
}
