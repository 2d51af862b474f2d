import { readTextFile } from '@desktop-kit/system/regular-file';
import { parseKxCliConfText } from '@main/features/credentials/cli-config';
import type { RemoteMachineService } from '@main/features/remote-machine/remote-machine.service';
import { normalizeSyncBaseUrl } from '@main/features/workbench-auth/sync-target';
import { expandHome } from '@main/shared/home-folder';
import type { SyncTarget } from '@shared/connections';
import type { RemoteMachine } from '@shared/machines';
import { textField } from '@shared/untyped-input';
import { safeParseJsonObject } from '../parsers/shared/json-text';

/** The server to which the command line and the memory plug-ins of a machine write. */
export interface KxCliEndpoint {
  url?: string;
  apiKey?: string;
}

/**
 * Reads a small text file of one machine; its path may begin with "~". Returns an empty string for a missing file,
 * and undefined for one that can't be read now.
 */
export type ReadMachineFile = (path: string) => Promise<string | undefined>;

export const LOCAL_KXCLI_CACHE_TTL_MS = 10_000;

const MAX_CONFIG_BYTES = 65_536;

/** `remote` is null for this machine. */
export function machineFileReader(
  remote: RemoteMachine | null,
  machines: Pick<RemoteMachineService, 'readRemoteFile'> | undefined,
): ReadMachineFile {
  return async (path) => {
    if (remote && machines) {
      const { ok, content, isMissing } = await machines.readRemoteFile(remote, path, MAX_CONFIG_BYTES);
      return ok || isMissing ? content : undefined;
    }
    return readTextFile(expandHome(path)).catch(({ code }: NodeJS.ErrnoException) =>
      code === 'ENOENT' ? '' : undefined,
    );
  };
}

/** Accepts a partial configuration: a URL without a key still identifies the server. */
export function parseKxCliRaw(raw: string): KxCliEndpoint | undefined {
  const values = parseKxCliConfText(raw);
  if (values) return { url: values.baseUrl, apiKey: values.apiKey };
  const fields = safeParseJsonObject(raw);
  const text = (name: string) => textField(fields, name)?.trim();
  const url = text('url') || text('base_url') || undefined;
  const apiKey = text('api_key') || text('apiKey') || undefined;
  return url || apiKey ? { url, apiKey } : undefined;
}

/** Whether the plug-ins write to the connected server, as the same user. */
export function doesActiveTargetMatchLocalKxCli(
  target: SyncTarget,
  localConf: KxCliEndpoint | undefined,
  resolvedEmailApiKey: string | undefined,
): boolean {
  if (!target.connected || !isSameServer(target, localConf)) return false;
  const localKey = localConf?.apiKey?.trim();
  if (target.mode === 'email') return Boolean(localKey) && localKey === resolvedEmailApiKey?.trim();
  const targetKey = target.apiKey?.trim();
  return target.mode === 'api-key' && (!localKey || !targetKey || localKey === targetKey);
}

/** A tunnelled server also matches by the URL that its own machine uses. */
export function isSameServer(
  { baseUrl, remoteOriginalUrl }: SyncTarget,
  localConf: KxCliEndpoint | undefined,
): boolean {
  const url = normalizeSyncBaseUrl(localConf?.url);
  return url !== '' && [baseUrl, remoteOriginalUrl].some((address) => normalizeSyncBaseUrl(address) === url);
}
