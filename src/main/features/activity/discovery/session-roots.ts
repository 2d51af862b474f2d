import { placesOf } from '@shared/agents';
import type { LogFolder } from '@shared/agents/agent-record';

/** A folder in which an agent stores its logs. The script for other machines searches the same ones. */
export interface SessionRoot extends LogFolder {
  agentId: string;
}

/** Smaller files hold no session yet. */
export const MIN_SESSION_BYTES = 200;
/** Only the newest files are indexed. */
export const MAX_INDEXED_FILES_PER_AGENT = 10_000;

export const SESSION_ROOTS: readonly SessionRoot[] = placesOf('logFolders').flatMap(([agentId, folders]) =>
  folders.map((folder) => ({ agentId, ...folder })),
);
