import { userRootUri } from '@ui-base/resource-uri/halvet-uri';
import { readSchedule } from '@workspace-ui/compile/schedule';
import type { CompilationListItem } from '@workspace-ui/server/compile-records';
import { skillNameFromUri } from '../model/compile-task-type';
import { secondsToMillis } from '../model/run-view';
import { scheduleLabelOf } from '../model/schedule-label';
import type { Translate } from '../model/translate';

export interface CompileTaskRow {
  rowKey: string;
  id: string;
  name: string;
  ownerUserId?: string;
  toUri: string;
  /** Empty if the task has no skill. */
  skillName: string;
  /** The URI of the skill's `SKILL.md`. Empty if the task has no skill. */
  skillUri: string;
  executorUserId?: string;
  updatedBy?: string;
  /** Missing if the conflicts couldn't be counted. */
  conflictFileCount?: number;
  autoUpdate: boolean;
  /** Whether there is a daily or weekly schedule that could be restarted. */
  hasSchedule: boolean;
  scheduleLabel: string;
  /** The time of the last run, in epoch milliseconds. */
  updatedAt?: number;
  /** The time of the first run, in epoch milliseconds. */
  createdAt?: number;
  /** Another user's task. Requests name a task only, so acting on it would act on one's own of that name. */
  isForeign: boolean;
}

/** Names are unique only among the tasks of one owner. */
export const compileRowKey = (ownerUserId: string | undefined, name: string) =>
  JSON.stringify([ownerUserId ?? '', name]);

/** Whether another user owns the task. As long as `userRoot` isn't known, no task counts as foreign. */
export const isForeignTask = ({ ownerUserId }: CompilationListItem, userRoot: string | undefined): boolean =>
  Boolean(ownerUserId && userRoot) && userRootUri(ownerUserId!) !== userRoot;

export function toCompileTaskRow(item: CompilationListItem, t: Translate, userRoot?: string): CompileTaskRow {
  const { name, ownerUserId, autoUpdate, schedule } = item;
  const { skillName, skillUri } = skillNameFromUri(item.skillUri);
  return {
    rowKey: compileRowKey(ownerUserId, name),
    id: name,
    name,
    ownerUserId,
    toUri: item.toUri,
    skillName,
    skillUri,
    executorUserId: item.executorUserId,
    updatedBy: item.updatedBy,
    conflictFileCount: item.conflictFileCount,
    autoUpdate,
    hasSchedule: readSchedule({ autoUpdate: true, schedule: schedule ?? null }) !== undefined,
    scheduleLabel: scheduleLabelOf(autoUpdate, schedule, t),
    updatedAt: secondsToMillis(item.updatedAtSeconds),
    createdAt: secondsToMillis(item.createdAtSeconds),
    isForeign: isForeignTask(item, userRoot),
  };
}
