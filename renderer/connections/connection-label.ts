/*
 * Builds the names under which connections and the current workspace appear. An email workspace is
 * named after its selected library and space, while any other connected one goes through
 * `formatConnectionLabel`, fed from the saved key profile where there is one and from the snapshot
 * otherwise.
 */
import { pickText } from '@renderer/language/pick-text';
import type {
  CredentialsState,
  MemberLibrary,
  ProfileSummary,
  ScopeSelection,
  WorkspaceSnapshot,
} from '@shared/connections';
import { LOCAL_MACHINE_ID } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { isGenericProfileName } from './profile-names';
import { hostOfUrl, isHostedServiceUrl } from './service-url';

export type ConnectionLabelInput = Partial<
  Pick<
    ProfileSummary,
    'name' | 'kind' | 'baseUrl' | 'accountId' | 'userId' | 'machineId' | 'machineName' | 'viaSshTunnel'
  >
>;

/** Returns a connection's label: the name that the user gave it, or else one derived from its server. */
export function formatConnectionLabel(connection: ConnectionLabelInput, language: InterfaceLanguage): string {
  const { name = '', kind, baseUrl = '', accountId, userId, viaSshTunnel } = connection;
  // A generic name, or one made up of the account and user ids, says nothing about the server, so
  // it is skipped in favour of the steps below.
  if (!isGenericProfileName(name, accountId, userId)) return name.trim();
  if (kind === 'hosted-apikey' || isHostedServiceUrl(baseUrl))
    return pickText(language, 'Grastow托管', 'Grastow');
  // The local machine and a missing id both count as no machine, so `laptop` with the id `local`
  // isn't used as a label.
  const machine =
    connection.machineId !== LOCAL_MACHINE_ID && connection.machineId ? connection.machineName : '';
  const host = hostOfUrl(baseUrl);
  if (host) return viaSshTunnel && machine ? `${machine} (${host})` : host;
  return machine || pickText(language, '本机 Quorindale', 'Local Quorindale');
}

/** Returns the active API-key connection, if any. */
function activeKeyProfile(
  { connected, mode }: WorkspaceSnapshot,
  { profiles, activeProfileId }: CredentialsState,
): ProfileSummary | undefined {
  // Unlike `activeProfile`, this requires an exact id match and a live connection, with no
  // fallback to another profile.
  if (!connected || mode !== 'api-key') return undefined;
  return profiles.find(({ id, kind }) => id === activeProfileId && kind !== 'email');
}

/** Names the user, too, where the account may choose among several: their memories are kept apart. */
function scopeLabelOf(selection: ScopeSelection, libraries: readonly MemberLibrary[]): string {
  const { libraryId, libraryName, spaceId, spaceName, userId, userName } = selection;
  const space = libraries.find(({ id }) => id === libraryId)?.spaces.find(({ id }) => id === spaceId);
  // An unknown library or space counts as having no users, so the user is left out. With two users
  // the label is `Team / Default / lin`, with one `Team / Default`.
  const hasChoice = (space?.users.length ?? 0) > 1;
  return [libraryName, spaceName, ...(hasChoice ? [userName || userId] : [])].join(' / ');
}

/** Returns the workspace's one-line label. Pages compare this exact text to detect a missing connection. */
export function workspaceLabelOf(
  snapshot: WorkspaceSnapshot,
  credentials: CredentialsState,
  language: InterfaceLanguage,
): string {
  const { connected, mode, selection } = snapshot;
  if (!connected) return '未连接';
  if (mode === 'email' && selection) return scopeLabelOf(selection, snapshot.libraries);
  const profile = activeKeyProfile(snapshot, credentials);
  // `||` rather than `??` lets an empty profile value give way to the snapshot's. In email mode
  // without a selection there is no key profile, so the snapshot supplies everything.
  return formatConnectionLabel(
    {
      name: profile?.name || snapshot.connectionLabel,
      kind: profile?.kind,
      baseUrl: profile?.baseUrl || snapshot.baseUrl,
      accountId: profile?.accountId || selection?.spaceId,
      userId: profile?.userId || selection?.userId,
      machineId: profile?.machineId,
      machineName: profile?.machineName,
    },
    language,
  );
}
