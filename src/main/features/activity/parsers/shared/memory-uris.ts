const SCHEME = 'halvet://';

/** Folders of the server. An address that ends in one of them names no memory. */
const TOP_LEVEL_KX_DIRS: ReadonlySet<string> = new Set([
  'resources',
  'user',
  'agent',
  'session',
  'memories',
  'skills',
  'peers',
]);

const MEMORY_TYPE_LABEL: Readonly<Record<string, string>> = {
  entities: '实体记忆',
  events: '事件记忆',
  experiences: '轨迹经验',
  preferences: '偏好记忆',
  resources: '知识资源',
  skills: '技能',
};

// Order matters: a URI may be inside several of these folders.
const TYPE_FOLDERS = [
  ['/memories/events/', 'events'],
  ['/memories/entities/', 'entities'],
  ['/memories/preferences/', 'preferences'],
  ['/memories/experiences/', 'experiences'],
  ['/skills/', 'skills'],
] as const;

export function memoryTypeFromUri(uri: string, type?: string): string {
  const known = type && Object.hasOwn(MEMORY_TYPE_LABEL, type) ? type : undefined;
  const folder = TYPE_FOLDERS.find(([path]) => uri.includes(path));
  return MEMORY_TYPE_LABEL[known ?? folder?.[1] ?? 'resources']!;
}

/** Whether an address names one memory or resource, not a folder. */
export function isSourceHalvetUri(uri: string): boolean {
  if (!uri.startsWith(SCHEME) || uri.endsWith('/')) return false;
  const segments = segmentsOf(uri);
  return segments.length >= 2 && !TOP_LEVEL_KX_DIRS.has(segments.at(-1)!);
}

/** Splits a URI for display into its last segment and up to three folders before it. */
export function splitUriDisplay(uri: string): { title: string; directory: string } {
  const segments = segmentsOf(uri);
  const directory = segments.slice(-4, -1).join('/');
  return { title: segments.at(-1) ?? '', directory: directory && `${directory}/` };
}

/** Removes duplicates by URI, keeping the first of each. */
export function withoutRepeatedUris<Item extends { uri: string }>(items: Iterable<Item>): Item[] {
  const byUri = new Map<string, Item>();
  for (const item of items) if (!byUri.has(item.uri)) byUri.set(item.uri, item);
  return [...byUri.values()];
}

function segmentsOf(uri: string): string[] {
  const path = uri.startsWith(SCHEME) ? uri.slice(SCHEME.length) : uri;
  return path.split('/').filter(Boolean);
}
