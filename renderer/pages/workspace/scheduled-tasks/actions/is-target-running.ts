import { trimTrailingSlashes } from '@shared/slash-paths';
import type { CompilationSource } from '../model/compile-data-source';
import { isActiveCompileRun } from '../model/run-status';
import { allPages, SCAN_PAGE_SIZE } from '../queries/all-pages';

/** Resolves to whether any task that writes to the directory has an active run. */
export async function isTargetRunning(
  source: CompilationSource,
  toUri: string,
  signal: AbortSignal,
  owner?: string,
): Promise<boolean> {
  const { listConfigs } = source;
  if (!listConfigs) throw new Error('Compile configurations cannot be listed');
  const isTarget = (uri: string) => trimTrailingSlashes(uri) === trimTrailingSlashes(toUri);

  /** The newest page is enough, because a new run starts only when the last one has ended. */
  async function hasActiveRun(name: string) {
    const { config, runs } = await source.readConfig(name, undefined, signal, owner);
    if (config.compileName !== name || !isTarget(config.toUri)) {
      throw new Error('Compile target changed while reading running tasks');
    }
    return runs.some(isActiveCompileRun);
  }

  const list = (cursor?: string) => listConfigs(cursor, signal, SCAN_PAGE_SIZE, owner);
  const repeated = () => new Error('Compile config cursor did not advance');
  for await (const { items } of allPages(list, repeated)) {
    for (const item of items) {
      if (isTarget(item.toUri) && (await hasActiveRun(item.compileName))) return true;
    }
  }
  return false;
}
