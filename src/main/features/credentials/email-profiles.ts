import { randomUUID } from 'node:crypto';
import type { ProfileSummary, ScopeSelection } from '@shared/connections';
import {
  AUTH_PARTITION,
  type ConnectionProfile,
  canRelogin,
  type ResolvedEmailProfile,
  toResolvedEmail,
  toSummary,
} from './connection-profile';
import type { CredentialsStore, CredentialsStoreFile } from './credentials.store';
import { normalizeBaseUrl } from './server-address';

export interface EmailProfileInput {
  email: string;
  baseUrl: string;
  password?: string;
  /** If absent, the saved password is unchanged; false deletes it. */
  rememberPassword?: boolean;
  libraryName?: string;
  selection?: ScopeSelection;
  sessionPartition?: string;
  activate?: boolean;
}

export type EmailProfileMeta = Partial<
  Pick<ConnectionProfile, 'email' | 'libraryName' | 'selection' | 'sessionExpired' | 'verifiedAt'>
>;

/** A precondition, checked at the moment of the write because it may have changed while waiting. */
type StillHolds = () => boolean;

/** The saved e-mail accounts of the hosted service. */
export class EmailProfiles {
  constructor(private readonly store: CredentialsStore) {}

  findEmailProfileById(id: string): Promise<ResolvedEmailProfile | null> {
    return this.#find((profile) => profile.id === id);
  }

  findEmailProfileByEmail(email: string): Promise<ResolvedEmailProfile | null> {
    return this.#find((profile) => hasAddress(profile, normalizeEmail(email)));
  }

  findEmailProfileByPartition(partition: string): Promise<ResolvedEmailProfile | null> {
    return this.#find((profile) => (profile.sessionPartition ?? AUTH_PARTITION) === partition);
  }

  async saveEmailProfile(input: EmailProfileInput): Promise<ProfileSummary> {
    const { key } = this.store;
    const email = normalizeEmail(input.email);
    const baseUrl = normalizeBaseUrl(input.baseUrl);
    if (input.rememberPassword && !input.password) throw new Error('保存密码需要提供有效密码');
    const newPassword = input.rememberPassword ? key.encrypt(input.password!) : undefined;

    const newId = randomUUID();
    const saved = await this.store.update((store) => {
      const existing = store.profiles.find(
        (profile) => isEmailProfile(profile) && hasAddress(profile, email),
      );
      const keepsPassword = input.rememberPassword === undefined;
      const profile: ConnectionProfile = {
        autoRelogin: keepsPassword ? existing?.autoRelogin : input.rememberPassword,
        baseUrl,
        email,
        encryptedApiKey: '',
        encryptedPassword: keepsPassword ? existing?.encryptedPassword : newPassword,
        extraHeaders: [],
        id: existing?.id ?? newId,
        kind: 'email',
        libraryName: input.libraryName ?? existing?.libraryName,
        name: email,
        selection: input.selection ?? existing?.selection,
        sessionExpired: false,
        sessionPartition: input.sessionPartition ?? existing?.sessionPartition ?? AUTH_PARTITION,
        verifiedAt: new Date().toISOString(),
      };
      const next = withProfile(store, profile);
      return input.activate === false ? next : { ...next, activeMode: 'email', activeProfileId: profile.id };
    });
    return toSummary(
      key,
      saved.profiles.find((profile) => isEmailProfile(profile) && hasAddress(profile, email))!,
    );
  }

  /** Returns null unless the user enabled automatic sign-in. */
  async getEmailPassword(id: string): Promise<string | null> {
    const { profiles } = await this.store.load();
    const profile = profiles.find((candidate) => isEmailProfile(candidate) && candidate.id === id);
    return profile && canRelogin(profile) ? this.store.key.decrypt(profile.encryptedPassword!) || null : null;
  }

  async clearEmailPassword(id: string, stillHolds: StillHolds = () => true): Promise<void> {
    await this.#change(id, (profile) =>
      stillHolds() && (profile.encryptedPassword || profile.autoRelogin)
        ? { ...profile, encryptedPassword: undefined, autoRelogin: false }
        : profile,
    );
  }

  async activateEmailProfile(
    id: string,
    patch: Pick<EmailProfileMeta, 'email' | 'libraryName'> = {},
  ): Promise<void> {
    const verified = { ...patch, sessionExpired: false, verifiedAt: new Date().toISOString() };
    await this.#change(id, (profile) => withMeta(profile, verified), {
      activeMode: 'email',
      activeProfileId: id,
    });
  }

  async updateEmailProfileMeta(
    id: string,
    patch: EmailProfileMeta,
    stillHolds: StillHolds = () => true,
  ): Promise<void> {
    await this.#change(id, (profile) => (stillHolds() ? withMeta(profile, patch) : profile));
  }

  async #find(matches: (profile: ConnectionProfile) => boolean): Promise<ResolvedEmailProfile | null> {
    const { profiles } = await this.store.load();
    const profile = profiles.find((candidate) => isEmailProfile(candidate) && matches(candidate));
    return profile ? toResolvedEmail(this.store.key, profile) : null;
  }

  /** Does nothing if the account has been deleted. */
  async #change(
    id: string,
    change: (profile: ConnectionProfile) => ConnectionProfile,
    active: Partial<CredentialsStoreFile> = {},
  ): Promise<void> {
    await this.store.update((store) => {
      const profile = store.profiles.find((candidate) => isEmailProfile(candidate) && candidate.id === id);
      if (!profile) return store;
      const changed = change(profile);
      return changed === profile ? store : { ...withProfile(store, changed), ...active };
    });
  }
}

/** Returns the active account, or the first one if the store names none. */
export function activeEmailProfile({
  activeProfileId,
  profiles,
}: CredentialsStoreFile): ConnectionProfile | undefined {
  const accounts = profiles.filter(isEmailProfile);
  return accounts.find(({ id }) => id === activeProfileId) ?? accounts[0];
}

/** Replaces a profile in place, or adds it at the front. */
export function withProfile(store: CredentialsStoreFile, profile: ConnectionProfile): CredentialsStoreFile {
  const isKnown = store.profiles.some(({ id }) => id === profile.id);
  const profiles = isKnown
    ? store.profiles.map((stored) => (stored.id === profile.id ? profile : stored))
    : [profile, ...store.profiles];
  return { ...store, profiles };
}

export function normalizeEmail(email: string): string {
  return email.trim().toLowerCase();
}

function isEmailProfile({ kind }: ConnectionProfile): boolean {
  return kind === 'email';
}

function hasAddress({ email, name }: ConnectionProfile, address: string): boolean {
  return address !== '' && (normalizeEmail(email ?? '') === address || normalizeEmail(name) === address);
}

function withMeta(profile: ConnectionProfile, { email, ...patch }: EmailProfileMeta): ConnectionProfile {
  const given = Object.fromEntries(Object.entries(patch).filter(([, value]) => value !== undefined));
  const address = email && { email: normalizeEmail(email), name: normalizeEmail(email) };
  return { ...profile, ...given, ...address };
}
