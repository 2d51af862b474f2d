import { isLocallyEncrypted, type LocalKey } from '@main/shared/local-key';
import type {
  ConnectionTestResult,
  HeaderEntry,
  ProfileKind,
  ProfileSummary,
  ScopeSelection,
} from '@shared/connections';
import { LOCAL_MACHINE_ID } from '@shared/machines';
import { LOCAL_MACHINE_NAME } from './cli-config';
import { maskSecret } from './mask-secret';
import { isLoopbackBaseUrl, normalizeBaseUrl } from './server-address';
import { isLegacyKeychainEncrypted, readStoredSecret } from './stored-secret';

/** One saved connection as stored in the credentials file. */
export interface ConnectionProfile {
  id: string;
  kind: ProfileKind;
  name: string;
  baseUrl: string;
  /** Empty for e-mail accounts. */
  encryptedApiKey: string;
  extraHeaders: HeaderEntry[];
  agentId?: string;
  accountId?: string;
  userId?: string;
  /** The machine that it belongs to; absent means every machine. */
  machineId?: string;
  machineName?: string;
  /** The loopback address as configured on the remote machine. */
  remoteOriginalUrl?: string;
  /** Absent in connections of earlier versions, which may have left out the tunnel. */
  viaSshTunnel?: boolean;
  verifiedAt?: string;

  email?: string;
  encryptedPassword?: string;
  autoRelogin?: boolean;
  libraryName?: string;
  /** The scope that the account works in. */
  selection?: ScopeSelection;
  sessionExpired?: boolean;
  sessionPartition?: string;
}

export interface ResolvedEmailProfile extends ProfileSummary {
  kind: 'email';
  email: string;
  sessionPartition: string;
  selection?: ScopeSelection;
}

/** Also the partition of every e-mail account stored without one. */
export const AUTH_PARTITION = 'persist:quorindale-prod';

/** Converts a stored profile to the form that is safe to send to the interface. */
export function toSummary(key: LocalKey, profile: ConnectionProfile, machineName?: string): ProfileSummary {
  const { encryptedApiKey, machineId } = profile;
  const isEmail = profile.kind === 'email';
  const apiKey = isEmail ? '' : readStoredSecret(key, encryptedApiKey);
  return {
    id: profile.id,
    kind: profile.kind,
    name: profile.name,
    baseUrl: profile.baseUrl,
    maskedApiKey: maskSecret(apiKey),
    extraHeaders: profile.extraHeaders,
    agentId: profile.agentId,
    accountId: profile.accountId,
    userId: profile.userId,
    machineId,
    machineName: machineId && (machineName ?? profile.machineName),
    remoteOriginalUrl: profile.remoteOriginalUrl,
    verifiedAt: profile.verifiedAt,
    email: profile.email,
    libraryName: profile.libraryName,
    sessionExpired: profile.sessionExpired,
    ...(isEmail && { autoRelogin: canRelogin(profile) }),
    ...(profile.viaSshTunnel && { viaSshTunnel: true }),
    ...(!isEmail && encryptedApiKey && !apiKey && { needsKeyUpdate: true }),
    ...(!isEmail && isLegacyKeychainEncrypted(encryptedApiKey) && { legacyKeychain: true }),
  };
}

export function toResolvedEmail(key: LocalKey, profile: ConnectionProfile): ResolvedEmailProfile {
  return {
    ...toSummary(key, profile),
    kind: 'email',
    email: profile.email || profile.name,
    sessionPartition: profile.sessionPartition ?? AUTH_PARTITION,
    selection: profile.selection,
  };
}

/** A password stored in a legacy format is never used. */
export function canRelogin(profile: ConnectionProfile): boolean {
  return profile.autoRelogin === true && isLocallyEncrypted(profile.encryptedPassword);
}

/**
 * Drafts and sync records belong to a connection's user, so a connection never passes to another one. Some servers
 * don't report the user.
 */
export function isOtherUser(profile: ConnectionProfile, test: ConnectionTestResult): boolean {
  const differs = (known?: string, given?: string) => !!known && !!given && known !== given;
  return differs(profile.accountId, test.accountId) || differs(profile.userId, test.userId);
}

/** Earlier versions gave these names to profiles imported from this machine. */
const LEGACY_LOCAL_CONFIG_PROFILE_NAMES = [
  '本机 kxcli.conf 配置',
  'Quorindale Helper 配置',
  '本机 Quorindale',
];

export function isLegacyLocalConfigProfileName(name = ''): boolean {
  return LEGACY_LOCAL_CONFIG_PROFILE_NAMES.includes(name.trim());
}

/**
 * Returns a saved connection with this address. Only the machine and the key of another server are kept: the rest
 * doesn't hold for the new one.
 */
export function withAddress(profile: ConnectionProfile, baseUrl: string): ConnectionProfile {
  if (isSameServer(profile, baseUrl)) return profile;
  const { id, kind, name, encryptedApiKey, machineId, machineName } = profile;
  const moved = { id, kind, name, encryptedApiKey, machineId, machineName, baseUrl, extraHeaders: [] };
  return { ...moved, viaSshTunnel: needsTunnel({ ...moved, viaSshTunnel: false }) };
}

export function isSameServer(profile: ConnectionProfile, baseUrl: string): boolean {
  try {
    return profile.kind !== 'email' && profile.baseUrl === normalizeBaseUrl(baseUrl);
  } catch {
    return false;
  }
}

/**
 * A loopback address in a connection of an SSH machine is that machine's. Earlier versions also asked the other
 * servers of a machine's configuration directly, over plain http: their address stays, because sync records and
 * folder rules are keyed by it.
 */
export function needsTunnel({ baseUrl, kind, machineId, viaSshTunnel }: ConnectionProfile): boolean {
  const isOfMachine = kind !== 'email' && !!machineId && machineId !== LOCAL_MACHINE_ID;
  const isOfEarlierVersion = viaSshTunnel === undefined && baseUrl.startsWith('http:');
  return isOfMachine && (isLoopbackBaseUrl(baseUrl) || isOfEarlierVersion);
}

/** Infers the machine of a profile that was saved before profiles recorded one. */
export function inferLegacyProfileMachine(
  profile: ConnectionProfile,
): Pick<ConnectionProfile, 'machineId' | 'machineName'> {
  if (profile.machineId) return { machineId: profile.machineId, machineName: profile.machineName };
  return profile.kind !== 'email' && isLegacyLocalConfigProfileName(profile.name)
    ? { machineId: LOCAL_MACHINE_ID, machineName: LOCAL_MACHINE_NAME }
    : {};
}
