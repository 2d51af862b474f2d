import { CompileRequestError } from '../../server-requests/compile-request-error';
import type { CompilationSource } from '../model/compile-data-source';
import { isTeamCompileSkill } from '../model/compile-task-type';

const SCAN_PAGE_SIZE = 50;

/** Whether the server lists a task of this name whose skill isn't the team's. */
export async function isNonTeamCompileListed(
  source: CompilationSource,
  name: string,
  signal?: AbortSignal,
): Promise<boolean> {
  if (!source.listConfigs) throw new CompileRequestError('Compile selection cannot be verified');
  const usedCursors = new Set<string | undefined>();
  let cursor: string | undefined;
  do {
    if (usedCursors.has(cursor)) throw new CompileRequestError('Compile selection scan did not advance');
    usedCursors.add(cursor);
    const page = await source.listConfigs(cursor, signal, SCAN_PAGE_SIZE);
    const listed = page.items.find((item) => item.compileName === name);
    if (listed) return !isTeamCompileSkill(listed.skillUri ?? '');
    cursor = page.nextCursor;
  } while (cursor);
  return false;
}
