import { AGENTS } from '.';

/** Whose conversation or memory file a session on the server holds. */
export interface SessionOwner {
  /** Several, if their plug-ins use the same ids. */
  agentNames: string[];
  isMemoryFile: boolean;
}

const IMPORT_ID = /^import__(memory_file__)?(.+?)__/;

/** Returns undefined for a session that no agent's id tells apart, such as a conversation with the bot. */
export function sessionOwnerOf(serverSessionId: string): SessionOwner | undefined {
  const [, memoryFile, harness] = IMPORT_ID.exec(serverSessionId) ?? [];
  const agentNames = Object.entries(AGENTS)
    .filter(([agentId, { sessionIdPrefixes }]) => {
      if (harness) return agentId.replaceAll('-', '_') === harness;
      const prefix = sessionIdPrefixes === 'none' ? '' : sessionIdPrefixes[0];
      return prefix !== '' && serverSessionId.startsWith(prefix);
    })
    .map(([, { name }]) => name);
  return agentNames.length > 0 ? { agentNames, isMemoryFile: memoryFile !== undefined } : undefined;
}
