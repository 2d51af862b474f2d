import { inTurn, replaceFile } from '@desktop-kit/system/json-file';
import { readTextFile } from '@desktop-kit/system/regular-file';
import { expandHome } from '@main/shared/home-folder';
import { isRecord } from '@shared/untyped-input';
import type { ActiveConnection } from '../active-connection';
import type { AgentSpec } from '../agent-catalog';

const AGENTS_WITH_ENTRY = ['cursor', 'mosk', 'claude-code'];

/**
 * Adds the product's MCP server to the agent's configuration. Returns the file's path, or undefined if the
 * agent takes no entry or the file must not be changed.
 */
export async function writeDirectMcpConfigIfApplicable(
  spec: AgentSpec,
  { baseUrl, apiKey }: ActiveConnection,
  platform: NodeJS.Platform = process.platform,
): Promise<string | undefined> {
  if (!AGENTS_WITH_ENTRY.includes(spec.id)) return undefined;
  const path = expandHome(spec.configPaths[0]);
  const [command, ...args] = [
    // On Windows npx is a batch file, which agents can't start directly.
    ...(platform === 'win32' ? ['cmd', '/c'] : []),
    ...['npx', '-y', '@quorindale/mcp-server'],
  ];
  const entry = {
    args,
    command,
    env: { ...(apiKey && { QUORINDALE_API_KEY: apiKey }), QUORINDALE_BASE_URL: baseUrl },
  };
  try {
    return await inTurn(path, async () => {
      const document = await readDocument(path);
      const { mcpServers = {} } = document;
      if (!isRecord(mcpServers)) return undefined;
      // Without a connection, don't overwrite an existing entry that may work.
      if (!apiKey && mcpServers.quorindale) return undefined;
      const next = { ...document, mcpServers: { ...mcpServers, quorindale: entry } };
      await replaceFile(path, `${JSON.stringify(next, null, 2)}\n`);
      return path;
    });
  } catch {
    return undefined;
  }
}

/** Throws if the file isn't a JSON object, so that we never overwrite another program's data. */
async function readDocument(path: string): Promise<Record<string, unknown>> {
  const text = await readTextFile(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return '{}';
    throw error;
  });
  const document: unknown = JSON.parse(text);
  if (!isRecord(document)) throw new Error(`${path} holds no JSON object`);
  return document;
}
