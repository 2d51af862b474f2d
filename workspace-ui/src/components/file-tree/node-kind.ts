/*
 * Derives the kind of a tree node from the segments of its URI alone. The first segment and their
 * number pick one of the four tables, and the last segment is the key in it; a user root needs no
 * table. A URI that fits nowhere gives undefined, and its row then gets neither badge nor card.
 * The NodeKind union is built from the tables, so a new entry widens it too.
 */
import { uriSegments } from '@ui-base/resource-uri/tree-uri';

const NAMESPACE_KINDS = {
  agent: 'agentRoot',
  agents: 'agentRoot',
  memory: 'memoryRoot',
  memories: 'memoryRoot',
  resource: 'resourceRoot',
  resources: 'sharedResources',
  session: 'sessionRoot',
  sessions: 'sessionRoot',
  system: 'systemRoot',
} as const;

const USER_DIRECTORY_KINDS = {
  memories: 'memories',
  peers: 'peers',
  privacy: 'privacy',
  resources: 'userResources',
  sessions: 'sessions',
  skills: 'skills',
} as const;

const MEMORY_KINDS = {
  'profile.md': 'profile',
  'identity.md': 'identity',
  'soul.md': 'soul',
  preferences: 'preferences',
  entities: 'entities',
  events: 'events',
  cases: 'cases',
  trajectories: 'trajectories',
  experiences: 'experiences',
} as const;

const AGENT_KINDS = {
  endpoints: 'agentEndpoints',
  payments: 'agentPayments',
  skills: 'agentSkills',
  tools: 'agentTools',
} as const;

type KindsOf<Table> = Table[keyof Table];

export type NodeKind =
  | 'userRoot'
  | KindsOf<typeof NAMESPACE_KINDS>
  | KindsOf<typeof USER_DIRECTORY_KINDS>
  | KindsOf<typeof MEMORY_KINDS>
  | KindsOf<typeof AGENT_KINDS>;

/** Returns the kind of a node whose role the server's layout fixes. */
export function classifyTreeNode(uri: string): NodeKind | undefined {
  const segments = uriSegments(uri);
  const [namespace] = segments;
  const lookUp = (table: Record<string, NodeKind>) => {
    // Object.hasOwn keeps a directory named `constructor` from matching what the table inherits
    // from Object.prototype.
    const name = segments.at(-1) ?? '';
    return Object.hasOwn(table, name) ? table[name] : undefined;
  };
  if (namespace === 'user' || namespace === 'users') {
    // Segments `user`, `a` still give the root; `user`, `a`, `memories` give `memories`, and a
    // fourth segment `events` gives `events`.
    if (segments.length <= 2) return 'userRoot';
    if (segments.length === 3) return lookUp(USER_DIRECTORY_KINDS);
    return segments.length === 4 && segments[2] === 'memories' ? lookUp(MEMORY_KINDS) : undefined;
  }
  if (segments.length === 1) return lookUp(NAMESPACE_KINDS);
  const isAgentChild = segments.length === 2 && (namespace === 'agent' || namespace === 'agents');
  return isAgentChild ? lookUp(AGENT_KINDS) : undefined;
}

/**
 * The `memories` directory and the memory root are not content themselves, so they give false.
 */
export const isMemoryContentKind = (kind: NodeKind): boolean =>
  Object.values<string>(MEMORY_KINDS).includes(kind);
