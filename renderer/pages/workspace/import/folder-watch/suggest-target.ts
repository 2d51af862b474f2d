import type { FolderSyncRuleView } from '@shared/folder-sync';

/** Where a folder is about to be watched. */
export interface WatchedPlace {
  /** The server directory below which the folder gets one of its own. */
  root: string;
  /** As chosen or typed, so it may begin with "~". */
  path: string;
  machineId: string;
}

/**
 * Suggests a server directory for a folder. In a shared one, files of the same name would get in each other's
 * way. A folder that is watched already keeps its target, so that adding it again resumes its rule. The suggestion is
 * none of the `occupied` directories.
 */
export function suggestTarget(
  { root, path, machineId }: WatchedPlace,
  rules: readonly FolderSyncRuleView[],
  occupied: readonly string[] = [],
): string {
  const folder = path.trim().replace(/[\\/]+$/, '');
  const name = folder.slice(Math.max(folder.lastIndexOf('/'), folder.lastIndexOf('\\')) + 1).trim();
  if (!name || name === '~') return root;
  const isSameFolder = (rule: FolderSyncRuleView) =>
    rule.machineId === machineId &&
    (rule.localPath === folder || (folder.startsWith('~/') && rule.localPath.endsWith(folder.slice(1))));
  const known = rules.find((rule) => isSameFolder(rule) && rule.targetUri.startsWith(root));
  if (known) return known.targetUri;

  const taken = new Set([...rules.map(({ targetUri }) => targetUri), ...occupied]);
  // The server decodes addresses.
  const wanted = root + name.replaceAll('%', '%25');
  let target = `${wanted}/`;
  for (let number = 2; taken.has(target); number++) target = `${wanted}-${number}/`;
  return target;
}
