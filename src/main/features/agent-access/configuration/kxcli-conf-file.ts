import { textFor } from '@desktop-kit/services/interface-language';
import { inTurn, OWNER_ONLY, replaceFile } from '@desktop-kit/system/json-file';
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

export type ConfigurationResult = { ok: true; path: string } | { ok: false; error: string };

/** The configuration of one machine. */
interface ConfigurationFile {
  path: string;
  /** Returns an empty string if the file is missing. Throws if it exists but can't be read. */
  read(): Promise<string>;
  /** Returns the path as resolved on that machine. */
  write(text: string): Promise<string>;
}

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
  if (connection.apiKey) return connection;
  const file = place ? remoteFile(place.machine, place.machines) : localFile();
  const conf = parseKxCliConf(await file.read().catch(() => ''));
  const { url, apiKey } = serverIn(conf ?? {});
  return url ? { ...connection, baseUrl: url, apiKey } : connection;
}

/** Points the product's tools on this machine to the connected server. */
export function ensureKxCliConf(connection: ActiveConnection): Promise<ConfigurationResult> {
  const file = localFile();
  return inTurn(file.path, () => connectThrough(file, connection));
}

export function ensureRemoteKxCliConf(
  connection: ActiveConnection,
  machine: RemoteMachine,
  machines: RemoteMachineService,
): Promise<ConfigurationResult> {
  return connectThrough(remoteFile(machine, machines), connection, NEW_REMOTE_CONF);
}

function localFile(): ConfigurationFile {
  const path = localKxCliConfPath();
  return {
    path,
    read: () =>
      readTextFile(path).catch((error: NodeJS.ErrnoException) => {
        if (error.code === 'ENOENT') return '';
        throw error;
      }),
    async write(text) {
      await replaceFile(path, text, { mode: OWNER_ONLY });
      return path;
    },
  };
}

function remoteFile(machine: RemoteMachine, machines: RemoteMachineService): ConfigurationFile {
  return {
    path: KXCLI_CONF_PATH,
    async read() {
      const response = await machines.readRemoteFile(machine, KXCLI_CONF_PATH);
      if (response.ok) return response.content;
      // Python's error for a missing file.
      if (response.error?.startsWith('[Errno 2]')) return '';
      throw new Error(response.error);
    },
    async write(text) {
      const response = await machines.writeRemoteFile(machine, KXCLI_CONF_PATH, text, OWNER_ONLY);
      if (!response.ok) throw new Error(response.error);
      return response.path;
    },
  };
}

async function connectThrough(
  file: ConfigurationFile,
  connection: ActiveConnection,
  initial: KxCliConf = {},
): Promise<ConfigurationResult> {
  try {
    const conf = parseKxCliConf(await file.read());
    if (!conf) {
      const error = textFor(
        '现有 kxcli.conf 的格式无法识别，已保持原样',
        "The format of the existing kxcli.conf isn't known, so the file was left as it is",
      );
      return { ok: false, error };
    }
    const next = withConnection(conf, connection);
    const isChanged = next !== conf;
    const text = `${JSON.stringify({ ...initial, ...next }, null, 2)}\n`;
    return { ok: true, path: isChanged ? await file.write(text) : file.path };
  } catch (error) {
    return { ok: false, error: (error as Error).message };
  }
}
