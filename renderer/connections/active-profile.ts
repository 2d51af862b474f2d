/*
 * Picks the saved connection in use and derives the sign-in defaults from it.
 */
import type { CredentialsState, ProfileSummary } from '@shared/connections';
import { HAS_HOSTED_SERVICE, SUGGESTED_BASE_URL } from './service-url';

export type LoginMethod = 'email' | 'api-key';

/** Returns the saved connection in use. */
export function activeProfile({
  activeMode,
  activeProfileId,
  profiles,
}: CredentialsState): ProfileSummary | undefined {
  if (activeMode === 'none') return undefined;
  // A stale or null id falls back to the first profile of the mode's kind: `old` in `api-key` mode
  // yields the first one that isn't `email`.
  return (
    profiles.find(({ id }) => id === activeProfileId) ??
    profiles.find(({ kind }) => (kind === 'email') === (activeMode === 'email'))
  );
}

export const defaultLoginMethod = ({ activeMode }: CredentialsState): LoginMethod =>
  activeMode === 'api-key' || !HAS_HOSTED_SERVICE ? 'api-key' : 'email';

export function defaultBaseUrl(credentials: CredentialsState): string {
  const profile = activeProfile(credentials);
  // An email account's own address is passed over for the suggested one.
  return (profile?.kind !== 'email' && profile?.baseUrl) || SUGGESTED_BASE_URL;
}
