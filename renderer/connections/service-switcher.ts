import type { CredentialsState, ProfileSummary, WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { formatConnectionLabel } from './connection-label';
import { accountKeyOf, isGenericProfileName, userKeyOf } from './profile-names';
import { isHostedServiceUrl, serviceUrlKey } from './service-url';

type ServiceKind = 'hosted-apikey' | 'self-hosted';

export interface SwitcherService {
  /** The id of the profile that selecting this entry switches to. */
  id: string;
  label: string;
  description: string;
  kind: ServiceKind;
  needsKeyUpdate: boolean;
  selected: boolean;
}

export interface SwitcherScopeOption {
  id: string;
  label: string;
  /** Null for an active entry that has no profile of its own. */
  targetProfileId: string | null;
}

/** The servers, accounts and users that the saved API keys lead to. */
export interface ServiceSwitcherModel {
  services: SwitcherService[];
  accounts: SwitcherScopeOption[];
  users: SwitcherScopeOption[];
  activeBaseUrl: string;
  activeServiceId: string;
  activeServiceKind: ServiceKind;
  activeServiceLabel: string;
  currentAccountId: string;
  currentUserId: string;
}

interface Sources {
  snapshot: WorkspaceSnapshot;
  credentialsState: CredentialsState;
  language: InterfaceLanguage;
}

export function buildServiceSwitcherModel({
  snapshot,
  credentialsState,
  language,
}: Sources): ServiceSwitcherModel {
  const { selection } = snapshot;
  const profiles = credentialsState.profiles.filter(({ kind }) => kind !== 'email');
  const active =
    profiles.find(({ id }) => id === credentialsState.activeProfileId) ??
    profiles.find(({ id }) => id === selection?.libraryId);
  const activeBaseUrl = active?.baseUrl || snapshot.baseUrl || '';
  const activeServiceKind = serviceKind(active?.kind, activeBaseUrl);
  const activeKey = serviceUrlKey(activeBaseUrl);
  const currentAccountId = active?.accountId?.trim() || selection?.spaceId.trim() || 'default';
  const currentUserId = active?.userId?.trim() || selection?.userId.trim() || 'default';

  const services = groupByService(profiles).map(([key, group]): SwitcherService => {
    const hasActive = active !== undefined && group.includes(active);
    const representative =
      (hasActive ? active : group.find(({ needsKeyUpdate }) => !needsKeyUpdate)) ?? group[0]!;
    const named = group.find(({ name, accountId, userId }) => !isGenericProfileName(name, accountId, userId));
    return {
      id: representative.id,
      label: formatConnectionLabel(named ?? representative, language),
      description: representative.baseUrl,
      kind: serviceKind(representative.kind, representative.baseUrl),
      needsKeyUpdate: representative.needsKeyUpdate === true,
      selected: hasActive || (activeKey !== '' && key === activeKey),
    };
  });

  const selected = services.find((service) => service.selected);
  const ownName = formatConnectionLabel(
    {
      accountId: currentAccountId,
      baseUrl: activeBaseUrl,
      kind: activeServiceKind,
      name: active?.name || snapshot.connectionLabel,
      userId: currentUserId,
    },
    language,
  );
  const activeServiceLabel = selected?.label ?? ownName;
  const activeId = active?.id ?? selection?.libraryId ?? '';
  if (!services.length && activeBaseUrl) {
    services.push({
      id: activeId || 'current',
      label: activeServiceLabel,
      description: activeBaseUrl,
      kind: activeServiceKind,
      needsKeyUpdate: false,
      selected: true,
    });
  }

  const neighbours = profiles.filter(
    (profile) => profile !== active && serviceUrlKey(profile.baseUrl) === activeKey,
  );
  const onServer = active ? [active, ...neighbours] : neighbours;
  const ofAccount = onServer.filter((profile) => accountKeyOf(profile) === currentAccountId);
  return {
    services,
    accounts: scopeOptions(currentAccountId, active, onServer, accountKeyOf),
    users: scopeOptions(currentUserId, active, ofAccount, userKeyOf),
    activeBaseUrl,
    activeServiceId: selected?.id ?? activeId,
    activeServiceKind,
    activeServiceLabel,
    currentAccountId,
    currentUserId,
  };
}

const serviceKind = (kind: ProfileSummary['kind'] | undefined, baseUrl: string): ServiceKind =>
  kind === 'hosted-apikey' || isHostedServiceUrl(baseUrl) ? 'hosted-apikey' : 'self-hosted';

/** Groups profiles by server, in order of first occurrence. A profile without a URL forms its own group. */
function groupByService(profiles: ProfileSummary[]): [key: string, ProfileSummary[]][] {
  const groups = new Map<string, ProfileSummary[]>();
  for (const profile of profiles) {
    const key = serviceUrlKey(profile.baseUrl) || profile.id;
    groups.set(key, [...(groups.get(key) ?? []), profile]);
  }
  return [...groups];
}

function scopeOptions(
  currentId: string,
  active: ProfileSummary | undefined,
  profiles: ProfileSummary[],
  keyOf: (profile: ProfileSummary) => string,
): SwitcherScopeOption[] {
  const current: SwitcherScopeOption = {
    id: currentId,
    label: currentId,
    targetProfileId: active?.id ?? null,
  };
  const options = new Map([[currentId, current]]);
  for (const profile of profiles) {
    const id = keyOf(profile);
    const known = options.get(id);
    if (!known) options.set(id, { id, label: id, targetProfileId: profile.id });
    else if (known.targetProfileId === null && !profile.needsKeyUpdate) known.targetProfileId = profile.id;
  }
  return [...options.values()];
}
