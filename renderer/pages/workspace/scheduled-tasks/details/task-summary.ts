import type { CompileConfigRecord } from '@workspace-ui/server/compile-records';
import { isTeamCompileSkill, skillNameFromUri } from '../model/compile-task-type';
import { secondsToMillis } from '../model/run-view';

/** A task as the drawer's header shows it. */
export interface TaskSummary {
  id: string;
  name: string;
  isTeamTask: boolean;
  skillName: string;
  skillUri?: string;
  ownerUserId?: string;
  toUri: string;
  /** The time of the first run, in epoch milliseconds. */
  createdAt?: number;
  /** False until the task has run once. */
  initialized: boolean;
  conflictFileCount?: number;
  /** False hides the target directory. */
  canViewProduct?: boolean;
}

export const toTaskSummary = (
  config: CompileConfigRecord,
  ownerUserId: string | undefined,
  conflictFileCount: number | undefined,
): TaskSummary => ({
  id: config.compileName,
  name: config.compileName,
  isTeamTask: isTeamCompileSkill(config.skillUri),
  skillName: skillNameFromUri(config.skillUri).skillName,
  skillUri: config.skillUri || undefined,
  ownerUserId,
  toUri: config.toUri,
  createdAt: secondsToMillis(config.firstTaskCreatedAtSeconds),
  initialized: config.firstTaskCreatedAtSeconds !== null,
  conflictFileCount,
});
