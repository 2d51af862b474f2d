import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';

const ID = 'id';

// The first matching pattern names the route, so ids are never reported.
const BUILT = (
  [
    'taskCancel',
    'task',
    'botInterrupt',
    'botSteer',
    'sessionMessages',
    'sessionCommit',
    'sessionContext',
    'sessionArchive',
    'session',
    'accountUsers',
    'accountGroups',
  ] as const
).map((key) => ({
  key,
  shape: new RegExp(`^${ApiPathBuilders[key](ID, ID).replaceAll(`/${ID}`, '/[^/]+')}$`),
}));

/** Returns the name of the route for a path, if it has one. */
export function routeKeyOf(path: string): string {
  const fixed = Object.entries(ApiPaths).find(([, known]) => known === path)?.[0];
  return fixed ?? BUILT.find(({ shape }) => shape.test(path))?.key ?? 'custom';
}
