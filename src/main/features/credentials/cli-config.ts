import { dirname, join } from 'node:path';
import { readTextFile } from '@desktop-kit/system/regular-file';
import { expandHome, KXCLI_CONF_PATH } from '@main/shared/home-folder';
import type { DetectedLocalConfig } from '@shared/connections';
import { LOCAL_MACHINE_ID, type RemoteMachine } from '@shared/machines';
import { fieldsOf } from '@shared/untyped-input';
import type { RemoteMachineService } from '../remote-machine/remote-machine.service';
import { maskSecret } from './mask-secret';
import { isLoopbackBaseUrl, normalizeBaseUrl } from './server-address';

/** The server settings of the product's command line and plug-ins. */
export interface CliConfigValues {
  baseUrl: string;
  apiKey: string;
}

export interface LocalConfigDetection {
  detected: DetectedLocalConfig;
  /** Used only for the import; never sent to the interface. */
  rawApiKey: string;
}

export const LOCAL_MACHINE_NAME = '本机';
const MAX_CLI_CONFIG_BYTES = 65_536;

/** Reads the JSON form, or lines like `api_key = "…"`. */
export function parseKxCliConfText(text: string): CliConfigValues | null {
  let document: unknown;
  try {
    document = JSON.parse(text);
  } catch {
    return parseLines(text);
  }
  const fields = fieldsOf(document);
  const baseUrl = firstText(fields.url, fields.base_url, fields.baseUrl).trim();
  const apiKey = firstText(fields.api_key, fields.apiKey).trim();
  if (!baseUrl || !apiKey) return null;
  return usableValues(baseUrl, apiKey) ?? parseLines(text);
}

/** `userDataPath` locates the configuration of the product's earlier helper application. */
export async function detectLocalQuorindaleConfig(
  userDataPath?: string,
): Promise<LocalConfigDetection | null> {
  const candidates = [
    {
      path: expandHome(KXCLI_CONF_PATH),
      sourceLabel: KXCLI_CONF_PATH,
      profileName: '本机 Quorindale',
    },
  ];
  if (userDataPath) {
    candidates.push({
      path: join(dirname(userDataPath), 'quorindale-helper', 'quorindale-helper.json'),
      sourceLabel: 'Quorindale Helper 历史配置',
      profileName: 'Quorindale Helper 配置',
    });
  }
  for (const { path, sourceLabel, profileName } of candidates) {
    const values = parseKxCliConfText(await readTextFile(path).catch(() => ''));
    if (!values) continue;
    return {
      rawApiKey: values.apiKey,
      detected: {
        baseUrl: values.baseUrl,
        machineId: LOCAL_MACHINE_ID,
        machineName: LOCAL_MACHINE_NAME,
        maskedApiKey: maskSecret(values.apiKey),
        profileName,
        sourceLabel,
        sourcePath: path,
      },
    };
  }
  return null;
}

export async function detectRemoteQuorindaleConfig(
  machine: RemoteMachine,
  machines: RemoteMachineService,
): Promise<LocalConfigDetection | null> {
  const file = await machines.readRemoteFile(machine, KXCLI_CONF_PATH, MAX_CLI_CONFIG_BYTES);
  const values = file.ok ? parseKxCliConfText(file.content) : null;
  if (!values) return null;
  // Only a server with a certificate can be trusted to be the same one from here.
  const isReachedThere = isLoopbackBaseUrl(values.baseUrl) || values.baseUrl.startsWith('http:');
  return {
    rawApiKey: values.apiKey,
    detected: {
      baseUrl: values.baseUrl,
      machineId: machine.id,
      machineName: machine.name,
      maskedApiKey: maskSecret(values.apiKey),
      profileName: `${machine.name} · kxcli.conf`,
      sourceLabel: `${machine.name}:${KXCLI_CONF_PATH}`,
      sourcePath: KXCLI_CONF_PATH,
      ...(isReachedThere && { remoteOriginalUrl: values.baseUrl }),
    },
  };
}

/** Returns why a machine's configuration can't be read. Undefined if it can, or if there is none. */
export async function whyUnreadable(
  machine: RemoteMachine,
  machines: RemoteMachineService,
): Promise<string | undefined> {
  const { ok, error, isMissing } = await machines.readRemoteFile(
    machine,
    KXCLI_CONF_PATH,
    MAX_CLI_CONFIG_BYTES,
  );
  return ok || isMissing ? undefined : error;
}

function parseLines(text: string): CliConfigValues | null {
  let baseUrl = '';
  let apiKey = '';
  for (const line of text.split('\n')) {
    const [, name = '', rest = ''] = /^(\w+)\s*=(.*)$/.exec(line.trim()) ?? [];
    // Quotes are optional. A line with a trailing comment is skipped.
    const value = /^("?)([^"#]*)\1$/.exec(rest.trim())?.[2]?.trim();
    if (value === undefined) continue;
    const key = name.toLowerCase();
    if (key === 'url' || key === 'base_url') baseUrl = value;
    if (key === 'api_key' || key === 'apikey') apiKey = value;
  }
  return baseUrl && apiKey ? usableValues(baseUrl, apiKey) : null;
}

function usableValues(baseUrl: string, apiKey: string): CliConfigValues | null {
  try {
    return { baseUrl: normalizeBaseUrl(baseUrl), apiKey };
  } catch {
    return null;
  }
}

/** Returns the first string value, even a blank one. */
function firstText(...values: unknown[]): string {
  return values.find((value) => typeof value === 'string') ?? '';
}
