/*
 * Reads the server settings that the tools share on a machine, and points them to the connected
 * server. The local and the remote variant differ in the files and defaults they pass to one
 * common edit, which parses the text, merges the connection, writes only if something changed, and
 * then sets a mark. A failed edit comes back as a result with its message, not as a rejection.
 */
import { textFor } from '@desktop-kit/services/interface-language';
import { OWNER_ONLY } from '@desktop-kit/system/json-file';
import { readTextFile } from '@desktop-kit/system/regular-file';
import { expandHome, KXCLI_CONF_PATH } from '@main/shared/home-folder';
import type { RemoteMachine } from '@shared/machines';
import { fieldsOf, textField } from '@shared/untyped-input';
import type { RemoteMachineService } from '../../remote-machine/remote-machine.service';
import type { ActiveConnection } from '../active-connection';
import {
  type ConfiguredServer,
  type KxCliConf,
  parseKxCliConf,
  serverIn,
  withConnection,
} from './kxcli-conf';
import { editSharedFile, localSharedFile, remoteSharedFile, type SharedFile } from './shared-file';

export type ConfigurationResult = { ok: true; path: string } | { ok: false; error: string };

/** Tells an installation that fails later not to restore the configuration from before it. */
const CONNECTED_MARK = '~/.quorindale/installations/connected';

/**
 * Existing fields win over these, since they are spread later. The undefined `agent_id` only
 * reserves the first place: `JSON.stringify` omits it unless the connection or the old file
 * supplies one.
 */
const NEW_REMOTE_CONF: KxCliConf = { agent_id: undefined, api_key: '', output: 'table', url: '' };

export const localKxCliConfPath = () => expandHome(KXCLI_CONF_PATH);

/** Reads JSON only, as the local tools do. */
export async function readLocalKxCliConf(): Promise<ConfiguredServer | null> {
  try {
    const conf = fieldsOf(JSON.parse(await readTextFile(localKxCliConfPath())));
    return { url: textField(conf, 'url')?.trim() ?? '', apiKey: textField(conf, 'api_key')?.trim() ?? '' };
  } catch {
    return null;
  }
}

/** Returns the server for an installer: the connected one, or else the one in the machine's configuration. */
export async function serverForInstaller(
  connection: ActiveConnection,
  place?: { machine: RemoteMachine; machines: RemoteMachineService },
): Promise<ActiveConnection> {
  // A file that can't be read or parsed ends as an empty URL, which returns the connection
  // unchanged. A URL found there brings its own key along, even an empty one.
  if (connection.apiKey) return connection;
  const file = place ? remoteFile(place.machine, place.machines) : localFile();
  const conf = parseKxCliConf((await file.read().catch(() => null))?.text ?? '');
  const { url, apiKey } = serverIn(conf ?? {});
  return url ? { ...connection, baseUrl: url, apiKey } : connection;
}

/** Points the product's tools on this machine to the connected server. */
export function ensureKxCliConf(connection: ActiveConnection): Promise<ConfigurationResult> {
  return connectThrough(localFile(), localSharedFile(expandHome(CONNECTED_MARK)), connection);
}

export function ensureRemoteKxCliConf(
  connection: ActiveConnection,
  machine: RemoteMachine,
  machines: RemoteMachineService,
): Promise<ConfigurationResult> {
  const mark = remoteSharedFile(CONNECTED_MARK, machine, machines);
  return connectThrough(remoteFile(machine, machines), mark, connection, NEW_REMOTE_CONF);
}

const localFile = () => localSharedFile(localKxCliConfPath(), OWNER_ONLY);

const remoteFile = (machine: RemoteMachine, machines: RemoteMachineService) =>
  remoteSharedFile(KXCLI_CONF_PATH, machine, machines);

async function connectThrough(
  file: SharedFile,
  mark: SharedFile,
  connection: ActiveConnection,
  initial: KxCliConf = {},
): Promise<ConfigurationResult> {
  try {
    // This can run more than once if the file changes in the meantime, so the result must depend
    // on `text` alone.
    const path = await editSharedFile(file, (text) => {
      const conf = parseKxCliConf(text ?? '');
      // Throwing abandons the edit, so a text in an unknown format is never overwritten.
      if (!conf) throw new Error(unknownFormat());
      const next = withConnection(conf, connection);
      // Identity is the signal here: `withConnection` returns the same object when it has no key
      // to set and a server is already named.
      return next === conf ? undefined : `${JSON.stringify({ ...initial, ...next }, null, 2)}\n`;
    });
    // Written even if the configuration was already right. A failure is ignored because the
    // configuration itself is in place by now.
    await editSharedFile(mark, () => new Date().toISOString()).catch(() => {});
    return { ok: true, path: path ?? file.path };
  } catch (error) {
    return { ok: false, error: (error as Error).message };
  }
}

const unknownFormat = () =>
  textFor(
    '现有 kxcli.conf 的格式无法识别，已保持原样',
    "The format of the existing kxcli.conf isn't known, so the file was left as it is",
  );
