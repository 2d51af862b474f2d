import { textFor } from '@desktop-kit/services/interface-language';
import { expandHome } from '@main/shared/home-folder';
import { maskCommandKey } from '@shared/install-command-key';
import type { RemoteMachine } from '@shared/machines';
import { trimTrailingSlashes } from '@shared/slash-paths';
import { fieldsOf, isRecord, parseJson, textField } from '@shared/untyped-input';
import type { RemoteMachineService } from '../../remote-machine/remote-machine.service';
import type { ActiveConnection } from '../active-connection';
import type { AgentSpec } from '../agent-catalog';
import { withJsonMember } from './json-member';
import { type ConfiguredServer, isSameEndpoint, normalizeEndpointUrl } from './kxcli-conf';
import { editSharedFile, localSharedFile, remoteSharedFile, type SharedFile } from './shared-file';

const AGENTS_WITH_ENTRY = ['cursor', 'mosk', 'claude-code'];

/** The outcome of changing an agent's own configuration. */
export interface McpConfigOutcome {
  /** The first file that was changed. */
  path?: string;
  /** A file that needs an entry but must not be changed. */
  leftAlone?: { path: string; message: string };
}

/** Returns the JSON files in which an agent may have an entry, as written in the catalog. */
export function mcpConfigurationPaths({ configPaths, mcpInspectPaths = [] }: AgentSpec): string[] {
  return [...new Set([configPaths[0], ...mcpInspectPaths])].filter((path) => path.endsWith('.json'));
}

/** Points the agent's own MCP configuration to the server. Most agents take no entry. */
export function writeDirectMcpConfigIfApplicable(
  spec: AgentSpec,
  connection: ActiveConnection,
  platform: NodeJS.Platform = process.platform,
): Promise<McpConfigOutcome> {
  const takesEntry = AGENTS_WITH_ENTRY.includes(spec.id);
  const changes = mcpConfigurationPaths(spec).map(
    (path): EntryChange => ({
      file: localSharedFile(expandHome(path)),
      newEntry: takesEntry && path === spec.configPaths[0] ? newEntry(connection, platform) : undefined,
    }),
  );
  return changeEntries(changes, connection);
}

/** Updates the entries that an agent on another machine has. */
export function updateRemoteMcpEntries(
  spec: AgentSpec,
  connection: ActiveConnection,
  machine: RemoteMachine,
  machines: RemoteMachineService,
): Promise<McpConfigOutcome> {
  const files = mcpConfigurationPaths(spec).map((path) => remoteSharedFile(path, machine, machines));
  return changeEntries(
    files.map((file) => ({ file })),
    connection,
  );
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

interface EntryChange {
  file: SharedFile;
  /** Replaces the existing entry, if any. Without it, an existing entry is moved to the new server. */
  newEntry?: object;
}

async function changeEntries(
  changes: readonly EntryChange[],
  connection: ActiveConnection,
): Promise<McpConfigOutcome> {
  const outcome: McpConfigOutcome = {};
  for (const change of changes) {
    const { path } = change.file;
    let text: string | null | undefined;
    try {
      const changed = await editSharedFile(change.file, (old) => {
        text = old;
        return withEntry(old, change, connection);
      });
      outcome.path ??= changed;
    } catch (error) {
      // Other files concern us only if they mention the product, which a file that can't be read may do.
      const isConcerned = change.newEntry || text === undefined || text?.includes('"quorindale"');
      const message = isConcerned && leftAloneMessage(path, change, connection, error as Error);
      if (message) outcome.leftAlone ??= { path, message };
    }
  }
  return outcome;
}

/**
 * Returns the configuration with an entry for the server, or undefined if it needs no change. Throws for a text
 * that can't be changed without loss, such as JSON with comments.
 */
function withEntry(
  text: string | null,
  change: EntryChange,
  connection: ActiveConnection,
): string | undefined {
  const { mcpServers = {} } = parseConfiguration(text ?? '{}');
  if (!isRecord(mcpServers)) throw new Error(notChangeable());
  // Without a connection, don't overwrite an existing entry that may work.
  if (!connection.apiKey && mcpServers.quorindale) return undefined;
  const quorindale = change.newEntry ?? movedEntry(mcpServers.quorindale, connection);
  if (!quorindale) return undefined;
  const isCurrent = JSON.stringify(quorindale) === JSON.stringify(mcpServers.quorindale);
  if (text !== null && isCurrent) return text;
  return withJsonMember(text ?? '{}', ['mcpServers', 'quorindale'], quorindale);
}

function parseConfiguration(text: string): Record<string, unknown> {
  const document = parseJson(text);
  if (!isRecord(document)) throw new Error(notChangeable());
  return document;
}

const notChangeable = () =>
  textFor(
    '不是标准 JSON（为空、含注释或多余的逗号）',
    "it isn't plain JSON (it is empty, or has comments or extra commas)",
  );

/** The first line says what happened, the rest what to enter. The API key is masked. */
function leftAloneMessage(
  path: string,
  { newEntry }: EntryChange,
  { baseUrl, apiKey }: ActiveConnection,
  { message: reason }: Error,
): string {
  const head = textFor(
    `已同步 kxcli.conf，但 ${path} 保持原样：${reason}`,
    `kxcli.conf was synced, but ${path} was left as it is: ${reason}`,
  );
  if (!newEntry) {
    const hint = textFor(
      `请把其中 quorindale 的服务地址改为 ${baseUrl}`,
      `Change the address of its "quorindale" entry to ${baseUrl}.`,
    );
    return `${head}\n${hint}`;
  }
  const entry = `"quorindale": ${JSON.stringify(newEntry, null, 2)}`;
  const shown = apiKey ? entry.replaceAll(apiKey, maskCommandKey(apiKey)) : entry;
  const hint = textFor(
    '请在其 "mcpServers" 中加入以下内容，并填入完整的 API Key：',
    'Add this to its "mcpServers", with the whole API key:',
  );
  return `${head}\n${hint}\n${shown}`;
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
