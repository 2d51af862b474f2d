/*
 * Builds the cache keys under which compile data, imports and conflict counts are stored. Keys run
 * from general to specific, so invalidating a short key reaches the longer ones that begin with
 * it. Compile keys split the scope into identity, edition and, where it matters, owner, whereas
 * the keys of imports, the user root and conflict counts hold the scope object whole.
 */
import { trimTrailingSlashes } from '@shared/slash-paths';
import type { QueryKey } from '@tanstack/react-query';
import type { TaskManagementScope } from '../model/task-management-scope';

type Scope = TaskManagementScope;

/** How long compile data stays fresh, and how often an active run is polled. */
export const COMPILE_REFRESH_MS = 30_000;

/** How long the number of conflicts under a directory stays fresh. */
export const CONFLICT_COUNT_FRESH_MS = 10_000;

const ROOT = ['quorindale', 'task-management'] as const;
const RUNS_PAGE_SIZE = 20;

/**
 * The owner is taken out so that it doesn't enter `identity`: the list has one key whichever
 * owner's task is open. A scope without an edition shares its keys with 'enterprise'.
 */
function compileScope({ workspaceEdition = 'enterprise', taskOwnerUserId, ...identity }: Scope): QueryKey {
  return [...ROOT, identity, 'compilations', workspaceEdition];
}

/**
 * Without an owner the key gets no extra parts, not an undefined one.
 */
const ownedBy = (owner: string | undefined) => (owner ? ['owner', owner] : []);
const below = (scope: Scope, ...parts: unknown[]): QueryKey => [...compileScope(scope), ...parts];
/**
 * The owner comes right after the name. The `config` key of a scope without an owner is therefore
 * also a prefix of each owner's entries for that name, and invalidating it reaches them all.
 */
const config = (scope: Scope, name: string, ...parts: unknown[]) =>
  below(scope, 'config', name, ...ownedBy(scope.taskOwnerUserId), ...parts);

/** The cache keys of compile data. `scope`, `config`, `configDetails` and `directories` are prefixes. */
export const CompileQueryKeys = {
  scope: compileScope,
  configs: (scope: Scope) => below(scope, 'configs'),

  config: (scope: Scope, name: string) => config(scope, name),
  configDetails: (scope: Scope, name: string) => config(scope, name, 'detail'),
  // The defaults are filled in before the key is built, so leaving out the options and passing 20
  // with an empty cursor address the same entry.
  configDetail: (scope: Scope, name: string, { limit = RUNS_PAGE_SIZE, cursor = '' } = {}) =>
    config(scope, name, 'detail', limit, cursor),
  configRuns: (scope: Scope, name: string) => config(scope, name, 'runs'),
  runDetail: (scope: Scope, name: string, taskId: string) => config(scope, name, 'run', taskId, 'detail'),
  runOutputs: (scope: Scope, name: string, taskId: string) => config(scope, name, 'run', taskId, 'outputs'),
  taskAction: (scope: Scope, name: string) => config(scope, name, 'task-action'),
  saveConfig: (scope: Scope, name: string) => config(scope, name, 'save-config'),

  task: (scope: Scope, taskId: string) => below(scope, 'task', taskId),
  // The pairs are made distinct and sorted, so the same tasks in another order or with repeats
  // share one entry.
  runtimeFallback: (scope: Scope, tasks: readonly { taskId: string; userId?: string }[]) =>
    below(scope, 'runtime-fallback', distinctPairs(tasks)),

  targetConflicts: (scope: Scope, toUri: string) => below(scope, 'target-conflicts', toUri),
  // Trailing slashes are removed, so 'wiki/' and 'wiki' share one entry.
  targetRunning: (scope: Scope, toUri: string, owner?: string) =>
    below(scope, 'target-running', trimTrailingSlashes(toUri), ...ownedBy(owner)),
  filePermission: (scope: Scope, uri: string, serverVersion?: string) =>
    below(scope, 'file-permission', uri, serverVersion, scope.workspaceEdition),

  /** Listings don't depend on the edition, so all editions share them. */
  directories: ({ projectName, resourceId, accountId, userId, server }: Scope, serverVersion?: string) =>
    below({ projectName, resourceId, accountId, userId, server }, 'directories', serverVersion),
};

/** The cache keys of the page's two lists. */
export const TaskManagementQueryKeys = {
  imports: (scope: Scope): QueryKey => [...ROOT, scope, 'imports'],
  userRoot: (scope: Scope): QueryKey => [...ROOT, scope, 'user-root'],
  compilations: compileScope,
  compilationConflicts: (scope: Scope, toUri: string): QueryKey => [
    ...ROOT,
    scope,
    'compilation-conflicts',
    toUri,
  ],
};

function distinctPairs(tasks: readonly { taskId: string; userId?: string }[]): (readonly [string, string])[] {
  // Arrays are compared by identity in a Map, so the JSON text serves as the key. Tasks t2, t1, t2
  // without users become the pairs of t1 and t2, in that order.
  const pairs = tasks.map(({ taskId, userId = '' }) => [taskId, userId] as const);
  return [...new Map(pairs.map((pair) => [JSON.stringify(pair), pair])).values()].sort(
    (a, b) => a[0].localeCompare(b[0]) || a[1].localeCompare(b[1]),
  );
}
