import { createHash } from 'node:crypto';
import { AUTH_PARTITION } from '@main/features/credentials/connection-profile';
import { type EmailProfiles, normalizeEmail } from '@main/features/credentials/email-profiles';
import type { EmailSessionInfo } from '@shared/connections';

type SessionCheck = (partition: string) => Promise<EmailSessionInfo>;

/** A partition holds one signed-in account, so that several can stay signed in side by side. */
function partitionForEmail(email: string): string {
  const digest = createHash('sha256').update(normalizeEmail(email)).digest('hex');
  return `persist:quorindale-email-${digest.slice(0, 16)}`;
}

/** Chooses the partition for a login: the account's own, or the default one while nobody else uses it. */
export async function resolveEmailLoginPartition(
  email: string,
  profiles: EmailProfiles,
  dataApiRoot: string,
  checkSession: SessionCheck,
): Promise<string> {
  const known = await profiles.findEmailProfileByEmail(email);
  if (known) return known.sessionPartition;
  if (await profiles.findEmailProfileByPartition(AUTH_PARTITION)) return partitionForEmail(email);

  const { authenticated, email: holder = '' } = await checkSession(AUTH_PARTITION);
  if (!authenticated || !holder || normalizeEmail(holder) === normalizeEmail(email)) return AUTH_PARTITION;
  await saveHolder(profiles, dataApiRoot, holder, false);
  return partitionForEmail(email);
}

/** Takes over an account that is signed in in the default partition and has no profile. */
export async function discoverLegacyEmailProfile(
  profiles: EmailProfiles,
  dataApiRoot: string,
  checkSession: SessionCheck,
  isEmailModeActive: () => Promise<boolean>,
): Promise<void> {
  if (await profiles.findEmailProfileByPartition(AUTH_PARTITION)) return;
  const { authenticated, email } = await checkSession(AUTH_PARTITION);
  if (authenticated && email) await saveHolder(profiles, dataApiRoot, email, await isEmailModeActive());
}

async function saveHolder(
  profiles: EmailProfiles,
  baseUrl: string,
  email: string,
  activate: boolean,
): Promise<void> {
  await profiles.saveEmailProfile({ email, baseUrl, activate, sessionPartition: AUTH_PARTITION });
}
