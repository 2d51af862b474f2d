import { SUGGESTED_BASE_URL } from '@renderer/connections/service-url';
import type { ProfileSummary } from '@shared/connections';

export interface EmailValues {
  /** The account to sign in to again, or empty for a new one. */
  email: string;
  rememberPassword: boolean;
  isResetting: boolean;
}

export interface ApiKeyValues {
  /** The profile whose key is being replaced, or null for a new connection. */
  editingProfile: ProfileSummary | null;
  name: string;
  baseUrl: string;
  apiKey: string;
}

/** The form that is open above the connection list, with its values. */
export type AccountForm =
  { mode: 'none' } | ({ mode: 'email' } & EmailValues) | ({ mode: 'api-key' } & ApiKeyValues);

export const NO_FORM: AccountForm = { mode: 'none' };

export const emailForm = (email = ''): AccountForm => ({
  mode: 'email',
  email,
  rememberPassword: false,
  isResetting: false,
});

export const apiKeyForm = (profile: ProfileSummary | null = null): AccountForm => ({
  mode: 'api-key',
  editingProfile: profile,
  name: profile?.name ?? '',
  baseUrl: profile?.baseUrl ?? SUGGESTED_BASE_URL,
  apiKey: '',
});
