/*
 * Reads the task list page by page and stops at the first task with the given name, so later pages
 * are not requested. The result is false both when that task has the team's skill and when no page
 * lists the name.
 */
import type { CompilationSource } from '../model/compile-data-source';
import { CompileRequestError } from '../model/compile-errors';
import { isTeamCompileSkill } from '../model/compile-task-type';
import { allPages, SCAN_PAGE_SIZE } from './all-pages';

/** Whether the server lists a task of this name whose skill isn't the team's. */
export async function isNonTeamCompileListed(
  source: CompilationSource,
  name: string,
  signal?: AbortSignal,
): Promise<boolean> {
  const { listConfigs } = source;
  // Throws instead of returning false, so that a caller can tell an impossible check from a task
  // that isn't listed.
  if (!listConfigs) throw new CompileRequestError('Compile selection cannot be verified');
  const list = (cursor?: string) => listConfigs(cursor, signal, SCAN_PAGE_SIZE);
  const repeated = () => new CompileRequestError('Compile selection scan did not advance');
  for await (const { items } of allPages(list, repeated)) {
    const listed = items.find((item) => item.compileName === name);
    if (listed) return !isTeamCompileSkill(listed.skillUri ?? '');
  }
  return false;
}
