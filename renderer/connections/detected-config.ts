import type { DetectedLocalConfig, ProfileSummary } from '@shared/connections';
import { LOCAL_MACHINE_ID } from '@shared/machines';

/** Whether a connection points to the same server as its machine's command-line configuration. */
export function isConfigOf(config: DetectedLocalConfig, profile: ProfileSummary): boolean {
  const { baseUrl, machineId, remoteOriginalUrl } = config;
  if (profile.kind === 'email' || (profile.machineId ?? LOCAL_MACHINE_ID) !== machineId) return false;
  if (profile.baseUrl === baseUrl) return true;
  return (
    remoteOriginalUrl !== undefined &&
    [profile.baseUrl, profile.remoteOriginalUrl].includes(remoteOriginalUrl)
  );
}

export const isConfigImported = (config: DetectedLocalConfig, profiles: ProfileSummary[]): boolean =>
  profiles.some((profile) => isConfigOf(config, profile) && profile.maskedApiKey === config.maskedApiKey);
