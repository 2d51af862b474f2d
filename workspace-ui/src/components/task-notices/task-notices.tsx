/*
 * Turns the tasks of the console's tracker into notices and draws them. On each render
 * `useTaskNotices` selects tasks by notice key, puts the keys in order of appearance, drops the
 * hidden ones and builds the notice data for the rest. `TaskNotices` passes these to the renderer
 * and mounts a timer for each notice with a duration. Closing and expiry both end in `hide`, which
 * changes only local state and leaves the task in the tracker.
 */
import './task-notices.css';
import { useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import { useObservable } from '@ui-base/state/use-observable';
import type { NoticeData } from '@workspace-ui/context/notice-data';
import { useConsoleContext } from '@workspace-ui/tasks/console-context';
import type { TaskSnapshot } from '@workspace-ui/tasks/task-model';
import type { TaskTracker } from '@workspace-ui/tasks/task-tracker';
import { useEffect, useEffectEvent, useState } from 'react';
import { isMemoryCommit, memoryCommitNotice } from './memory-commit-notice';
import { selectTaskNotices, type TaskNoticeOptions } from './select-task-notices';
import { handleTaskNoticeAction } from './task-notice-action';
import { taskNoticeContent } from './task-notice-content';
import { taskNoticeModel } from './task-notice-model';
import { TaskNoticeRenderer, type TaskNoticeStyle } from './task-notice-renderer';
import { type HostTaskTracking, useHostUploadTracking } from './use-host-upload-tracking';

export interface TaskNoticesProps {
  locale?: UiLocale;
  /**
   * Without it, a result is opened by navigating the current page to its URI.
   */
  onOpenMemoryUri?(uri: string): void;
  notices?: TaskNoticeOptions;
  /** Receives the upload tracking API, or undefined when it is no longer available. */
  onTaskTrackingChange?(tracking?: HostTaskTracking): void;
  hideCommandTaskNotifications?: boolean;
  notificationStyle?: TaskNoticeStyle;
  /** Notices of the host, shown among these in the "workbench" style. */
  extraNotices?: readonly NoticeData[];
  onRemoveExtraNotice?(id: string): void;
}

/** Shows notices for the tasks that a console tracks. Render it inside the console's provider. */
export function TaskNotices({
  notificationStyle = 'native',
  extraNotices,
  onRemoveExtraNotice,
  ...props
}: TaskNoticesProps) {
  const context = useConsoleContext();
  if (!context) throw new Error('TaskNotices needs a ConsoleProvider around it');
  useHostUploadTracking(context.tracker, props.onTaskTrackingChange);
  const { notices, hide } = useTaskNotices(context.tracker, props);
  // A duration of 0 or undefined mounts no timer, so that notice stays until something else hides
  // it. A notice that leaves the list unmounts its timer, which cancels it. Extra notices are not
  // timed here.
  return (
    <>
      <TaskNoticeRenderer
        notificationStyle={notificationStyle}
        taskNotices={notices}
        extraNotices={extraNotices ?? []}
        onRemove={hide}
        onRemoveExtraNotice={onRemoveExtraNotice}
      />
      {notices.map(({ id, duration }) =>
        duration ? <Expiry key={id} ms={duration} onEnd={() => hide(id)} /> : null,
      )}
    </>
  );
}

function useTaskNotices(tracker: TaskTracker, props: TaskNoticesProps) {
  const { notices: options = {}, onOpenMemoryUri, hideCommandTaskNotifications = false } = props;
  const locale = useUiLocale(props.locale);
  const tasks = useObservable(tracker);
  // Keys are added but never removed, so a hidden notice stays hidden for the life of this
  // component, even if its task changes status.
  const [hidden, setHidden] = useState<ReadonlySet<string>>(new Set());
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  const selected = selectTaskNotices(tasks, hideCommandTaskNotifications, options);
  const keys = useOrderOfAppearance([...selected.keys()]);

  // The updater form keeps both keys when two notices are hidden before the next render.
  const hide = (key: string) => setHidden((keysHidden) => new Set(keysHidden).add(key));
  const openUri = onOpenMemoryUri ?? ((uri: string) => window.location.assign(uri));

  const build = (key: string, task: TaskSnapshot): NoticeData | undefined => {
    const defaults = taskNoticeContent(task, options.onAction !== undefined);
    const own = options.content?.({ locale, task, defaults });
    // Null from the host suppresses the notice, while undefined keeps the defaults. The check
    // precedes the memory commit branch, so null suppresses those notices too, although they use
    // nothing else of the host's content.
    if (own === null) return undefined;
    if (isMemoryCommit(task)) return memoryCommitNotice(key, task, openUri, () => hide(key));
    const actions = { tracker, openUri, hide: () => hide(key), onHostAction: options.onAction };
    // The host's fields are spread over the defaults, so returning just a title keeps the default
    // description and actions.
    return taskNoticeModel({
      id: key,
      task,
      content: { ...defaults, ...own },
      canOpen: onOpenMemoryUri !== undefined,
      expanded: expanded.has(key),
      onToggle: () => setExpanded(toggled(expanded, key)),
      onAction: (action) => handleTaskNoticeAction(task, action, actions),
      onDismiss: () => hide(key),
    });
  };
  // `keys` holds exactly the keys of `selected`, merely reordered, which is why the lookup can
  // assert a task.
  const notices = keys
    .filter((key) => !hidden.has(key))
    .map((key) => build(key, selected.get(key)!))
    .filter((notice) => notice !== undefined);
  return { notices, hide };
}

function toggled(keys: ReadonlySet<string>, key: string): ReadonlySet<string> {
  const next = new Set(keys);
  // `delete` returns false for an absent key, which is then added: toggling `b` in {a} gives {a,
  // b}, and toggling it again gives {a}.
  if (!next.delete(key)) next.add(key);
  return next;
}

/** Orders keys by when their notice first appeared, not by when the task was first tracked. */
function useOrderOfAppearance(keys: readonly string[]): readonly string[] {
  const [order, setOrder] = useState<readonly string[]>(keys);
  // Known keys keep their place and new ones go to the end: order [a, b] with keys [c, b] gives
  // [b, c]. A key that disappears and returns later counts as new.
  const next = [...order.filter((key) => keys.includes(key)), ...keys.filter((key) => !order.includes(key))];
  const isSame = next.length === order.length && next.every((key, i) => key === order[i]);
  // Setting state while rendering makes React render again at once; without the `isSame` guard
  // that would never end.
  if (!isSame) setOrder(next);
  return next;
}

/** Calls `onEnd` after the delay, regardless of hover or focus. */
function Expiry({ ms, onEnd }: { ms: number; onEnd(): void }) {
  // `onEnd` is a new function on each render. As an effect event it stays out of the dependencies,
  // so a render does not restart the delay; only another `ms` does.
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    const timer = setTimeout(() => end(), ms);
    return () => clearTimeout(timer);
  }, [ms]);
  return null;
}
