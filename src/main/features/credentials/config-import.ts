import type { ConnectionTestResult } from '@shared/connections';
import { LOCAL_MACHINE_ID, type RemoteMachine } from '@shared/machines';
import type { ConnectionTestInput } from './check-connection';
import type { LocalConfigDetection } from './cli-config';
import { type ConnectionProfile, isLegacyLocalConfigProfileName } from './connection-profile';
import type { MachineServers } from './machine-servers';

/** A command-line configuration whose server has answered, and how it is reached. */
export interface VerifiedConfig {
  ok: true;
  message: string;
  baseUrl: string;
  viaSshTunnel: boolean;
  check: ConnectionTestResult;
}

export async function verifyDetectedConfig(
  { detected, rawApiKey }: LocalConfigDetection,
  machine: RemoteMachine | null,
  servers: MachineServers,
  test: (input: ConnectionTestInput) => Promise<ConnectionTestResult>,
): Promise<VerifiedConfig | { ok: false; message: string }> {
  const { baseUrl, remoteOriginalUrl, sourceLabel } = detected;
  const imported = `已从 ${sourceLabel} 导入并验证通过`;
  if (!machine || !remoteOriginalUrl) {
    const check = await test({ baseUrl, apiKey: rawApiKey });
    return check.ok
      ? { ok: true, message: imported, baseUrl, viaSshTunnel: false, check }
      : { ok: false, message: `检测到 ${sourceLabel}，但连接校验未通过：${check.message}` };
  }

  const access = { apiKey: rawApiKey };
  const found = await servers.verifyRemoteLoopbackEndpoint(machine, remoteOriginalUrl, baseUrl, access);
  if (!found.ok) {
    const source = `${sourceLabel}（原配置 ${remoteOriginalUrl}）`;
    return { ok: false, message: `检测到 ${source}，但连接校验未通过：${found.reason}` };
  }
  const { check, resolvedBaseUrl, viaSshTunnel } = found;
  const message = viaSshTunnel
    ? `已通过 SSH 隧道从 ${sourceLabel} 导入并验证通过`
    : `${imported}（${resolvedBaseUrl}）`;
  return { ok: true, message, baseUrl: resolvedBaseUrl, viaSshTunnel, check };
}

/** The profile that an earlier import of the same configuration has left. */
export function findImportedProfile(
  profiles: readonly ConnectionProfile[],
  { detected, rawApiKey }: LocalConfigDetection,
  baseUrl: string,
  apiKeyOf: (profile: ConnectionProfile) => string,
): ConnectionProfile | undefined {
  const { machineId, profileName, remoteOriginalUrl } = detected;
  return profiles.find((profile) => {
    if (profile.kind === 'email' || profile.machineId !== machineId) return false;
    const isSameServer =
      profile.baseUrl === baseUrl ||
      (remoteOriginalUrl !== undefined &&
        [profile.baseUrl, profile.remoteOriginalUrl].includes(remoteOriginalUrl));
    if (!isSameServer) return false;
    const apiKey = apiKeyOf(profile);
    return !apiKey || apiKey === rawApiKey || profile.name === profileName || hasLegacyName(profile);
  });
}

/** A name that an earlier version gave by itself makes room for today's. */
export function importedProfileName(existing: ConnectionProfile | undefined, profileName: string): string {
  return existing?.name && !hasLegacyName(existing) ? existing.name : profileName;
}

function hasLegacyName({ machineId, name }: ConnectionProfile): boolean {
  return machineId === LOCAL_MACHINE_ID && isLegacyLocalConfigProfileName(name);
}
