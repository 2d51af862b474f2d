/*
 * Reads the times of tasks and events in whatever form they arrive, and turns them into sort keys,
 * durations and display text. `parseTime` brings all of them to epoch milliseconds, or undefined
 * if they can't be read, and the label functions pass that absence on as a dash or undefined. A
 * duration ends at the last update of a finished task and at the current time for an active one.
 */
import { formatDateTime } from '@ui-base/text/format-date-time';
import type { BackgroundTask, TaskExecutionEvent, WireTime } from '@workspace-ui/server/tasks';
import { isActiveTaskStatus, isFinishedTask } from './background-task';

/** Smaller numbers are epoch seconds. */
const LEAST_MILLISECONDS = 1e12;

/** Returns the time by which tasks are sorted, in epoch milliseconds. */
export const taskTimestamp = (task: BackgroundTask): number | undefined =>
  parseTime(task.created_at_iso ?? task.updated_at_iso ?? task.created_at ?? task.updated_at);

export const formatTaskTime = (task: BackgroundTask, which: 'created' | 'updated' = 'created'): string =>
  formatTime(timeOf(task, which));

export function taskEventTime({ timestamp_iso, timestamp }: TaskExecutionEvent): string {
  const time = timestamp_iso ?? timestamp;
  // An event without a time shows nothing, while one that can't be read shows a dash.
  return time == null ? '' : formatTime(parseTime(time));
}

/** Returns the time from the task's creation to its end, or to `now` while it is active. */
function taskDurationSeconds(task: BackgroundTask, now = Date.now()): number | undefined {
  const start = timeOf(task, 'created');
  // A task of unknown status is neither finished nor active, so it has no end and no duration.
  const finishedAt = isFinishedTask(task) ? timeOf(task, 'updated') : undefined;
  const end = isActiveTaskStatus(task.status) ? now : finishedAt;
  // An end before the start gives no duration rather than a negative one, which keeps such tasks
  // out of the average.
  return start === undefined || end === undefined || end < start ? undefined : (end - start) / 1000;
}

export function averageTaskSeconds(tasks: readonly BackgroundTask[]): number | undefined {
  const durations = tasks.filter(isFinishedTask).flatMap((task) => taskDurationSeconds(task) ?? []);
  // `reduce` has no initial value and would throw on an empty array, hence the length check.
  return durations.length ? durations.reduce((sum, seconds) => sum + seconds) / durations.length : undefined;
}

export function formatTaskDuration(duration: number): string {
  const seconds = Math.floor(duration);
  const minutes = Math.floor(seconds / 60);
  // Also catches negative durations: -5 reads `< 1s`.
  if (seconds < 1) return '< 1s';
  if (minutes < 1) return `${seconds}s`;
  if (minutes < 60) return seconds % 60 ? `${minutes}m ${seconds % 60}s` : `${minutes}m`;
  const hours = Math.floor(minutes / 60);
  return minutes % 60 ? `${hours}h ${minutes % 60}m` : `${hours}h`;
}

export function taskDurationLabel(task: BackgroundTask, now?: number): string {
  const seconds = taskDurationSeconds(task, now);
  return seconds === undefined ? '-' : formatTaskDuration(seconds);
}

export function processingTimeLabel(task: BackgroundTask): string | undefined {
  const seconds = processingSeconds(task);
  return seconds === undefined ? undefined : formatTaskDuration(seconds);
}

export function queueWaitLabel(task: BackgroundTask): string | undefined {
  const [total, processing] = [taskDurationSeconds(task), processingSeconds(task)];
  // An active task is measured up to now, so its wait grows until it ends. Processing longer than
  // the total leaves a negative difference, which reads `< 1s`.
  return total === undefined || processing === undefined ? undefined : formatTaskDuration(total - processing);
}

const processingSeconds = ({ processing_seconds: seconds }: BackgroundTask) =>
  typeof seconds === 'number' && seconds >= 0 ? seconds : undefined;

const timeOf = (task: BackgroundTask, which: 'created' | 'updated') =>
  parseTime(task[`${which}_at_iso`] ?? task[`${which}_at`]);

function parseTime(value: WireTime | undefined): number | undefined {
  if (value == null) return undefined;
  // `Number('')` is 0, which would turn a blank string into 1970, so blanks become NaN and end up
  // undefined.
  const number = String(value).trim() ? Number(value) : Number.NaN;
  // 1700000000 is below the limit and is multiplied by 1000; 1700000000000 stays as it is.
  const scaled = Math.abs(number) < LEAST_MILLISECONDS ? number * 1000 : number;
  // Text that isn't a number, such as an ISO time, goes to `Date` unchanged.
  const time = new Date(Number.isFinite(number) ? scaled : value).getTime();
  return Number.isNaN(time) ? undefined : time;
}

function formatTime(time = Number.NaN): string {
  return formatDateTime(time, { seconds: true })?.replaceAll('-', '/') ?? '-';
}
