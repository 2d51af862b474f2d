import { inTurn, replaceFile } from '@desktop-kit/system/json-file';
import { readTextFile } from '@desktop-kit/system/regular-file';
import { expandHome } from '@main/shared/home-folder';
import type { RemoteMachine } from '@shared/machines';
import { trimTrailingSlashes } from '@shared/slash-paths';
import { fieldsOf, isRecord, textField } from '@shared/untyped-input';
import type { RemoteMachineService } from '../../remote-machine/remote-machine.service';
import type { ActiveConnection } from '../active-connection';
import type { AgentSpec } from '../agent-catalog';
import { type ConfiguredServer, isSameEndpoint, normalizeEndpointUrl } from './kxcli-conf';

const AGENTS_WITH_ENTRY = ['cursor', 'mosk', 'claude-code'];

/** Access to an agent's own configuration, on this machine or over SSH. */
interface AgentConfiguration {
  /** Throws if the file exists but can't be read. */
  read(): Promise<string>;
  write(text: string): Promise<void>;
}

/** Returns the JSON files in which an agent may have an entry, as written in the catalog. */
export function mcpConfigurationPaths({ configPaths, mcpInspectPaths = [] }: AgentSpec): string[] {
  return [...new Set([configPaths[0], ...mcpInspectPaths])].filter((path) => path.endsWith('.json'));
}

/**
 * Points the agent's own MCP configuration to the server. Returns the file's path, or undefined if the agent
 * takes no entry or the file must not be changed.
 */
export async function writeDirectMcpConfigIfApplicable(
  spec: AgentSpec,
  connection: ActiveConnection,
  platform: NodeJS.Platform = process.platform,
): Promise<string | undefined> {
  const changed: string[] = [];
  for (const catalogPath of mcpConfigurationPaths(spec)) {
    const path = expandHome(catalogPath);
    const file: AgentConfiguration = {
      read: () =>
        readTextFile(path).catch((error: NodeJS.ErrnoException) => {
          if (error.code === 'ENOENT') return '{}';
          throw error;
        }),
      write: (text) => replaceFile(path, text),
    };
    const isOurs = AGENTS_WITH_ENTRY.includes(spec.id) && catalogPath === spec.configPaths[0];
    const entryOf = (old: unknown) => (isOurs ? newEntry(connection, platform) : movedEntry(old, connection));
    if (await inTurn(path, () => changeEntry(file, connection, entryOf))) changed.push(path);
  }
  return changed[0];
}

/** Updates the entries that an agent on another machine has. */
export async function updateRemoteMcpEntries(
  spec: AgentSpec,
  connection: ActiveConnection,
  machine: RemoteMachine,
  machines: RemoteMachineService,
): Promise<void> {
  for (const path of mcpConfigurationPaths(spec)) {
    const file: AgentConfiguration = {
      async read() {
        const { ok, content, error } = await machines.readRemoteFile(machine, path);
        if (!ok) throw new Error(error);
        return content;
      },
      async write(text) {
        const written = await machines.writeRemoteFile(machine, path, text);
        if (!written.ok) throw new Error(written.error);
      },
    };
    await changeEntry(file, connection, (old) => movedEntry(old, connection));
  }
}

/**
 * Reads the server from the entry that we or the product's installer wrote. A reference to an environment
 * variable is not an address or a key.
 */
export function serverInEntry(entry: unknown): ConfiguredServer | undefined {
  const fields = fieldsOf(entry);
  const env = fieldsOf(fields.env);
  const url = textField(env, 'QUORINDALE_BASE_URL') ?? textField(fields, 'url');
  const authorization = textField(fieldsOf(fields.headers), 'Authorization') ?? '';
  const apiKey = textField(env, 'QUORINDALE_API_KEY') ?? authorization.replace(/^Bearer /i, '');
  if (!url || !/^https?:/i.test(url) || url.includes('$')) return undefined;
  return { url, apiKey: apiKey.includes('$') ? '' : apiKey };
}

/** The installer's entry names the server's MCP endpoint, below its base URL. */
export function isSameServerInEntry(own: ConfiguredServer, { baseUrl, apiKey }: ActiveConnection): boolean {
  const isSameUrl = [baseUrl, `${normalizeEndpointUrl(baseUrl)}/mcp`].some((url) =>
    isSameEndpoint(own.url, url),
  );
  return isSameUrl && (!apiKey || !own.apiKey || own.apiKey === apiKey);
}

/** Returns false if the file must not be changed. Without an entry from `entryOf` it stays as it is. */
async function changeEntry(
  file: AgentConfiguration,
  { apiKey }: ActiveConnection,
  entryOf: (old: unknown) => object | undefined,
): Promise<boolean> {
  try {
    const document: unknown = JSON.parse(await file.read());
    // Never overwrite another program's data.
    if (!isRecord(document)) return false;
    const { mcpServers = {} } = document;
    if (!isRecord(mcpServers)) return false;
    // Without a connection, don't overwrite an existing entry that may work.
    if (!apiKey && mcpServers.quorindale) return false;
    const quorindale = entryOf(mcpServers.quorindale);
    if (!quorindale) return false;
    const next = { ...document, mcpServers: { ...mcpServers, quorindale } };
    await file.write(`${JSON.stringify(next, null, 2)}\n`);
    return true;
  } catch {
    return false;
  }
}

function newEntry({ baseUrl, apiKey }: ActiveConnection, platform: NodeJS.Platform): object {
  const [command, ...args] = [
    // On Windows npx is a batch file, which agents can't start directly.
    ...(platform === 'win32' ? ['cmd', '/c'] : []),
    ...['npx', '-y', '@quorindale/mcp-server'],
  ];
  return {
    args,
    command,
    env: { ...(apiKey && { QUORINDALE_API_KEY: apiKey }), QUORINDALE_BASE_URL: baseUrl },
  };
}

/** Returns an existing entry for another server, or undefined if it names none. */
function movedEntry(old: unknown, { baseUrl, apiKey }: ActiveConnection): object | undefined {
  const known = serverInEntry(old);
  if (!known) return undefined;
  const entry = fieldsOf(old);
  const env = fieldsOf(entry.env);
  if (env.QUORINDALE_BASE_URL) {
    const key = known.apiKey && { QUORINDALE_API_KEY: apiKey };
    return { ...entry, env: { ...env, ...key, QUORINDALE_BASE_URL: baseUrl } };
  }
  const url = trimTrailingSlashes(baseUrl) + (/\/mcp\/?$/.test(known.url) ? '/mcp' : '');
  const key = known.apiKey && { Authorization: `Bearer ${apiKey}` };
  return {
    ...entry,
    url,
    ...(entry.headers !== undefined && { headers: { ...fieldsOf(entry.headers), ...key } }),
  };
}
