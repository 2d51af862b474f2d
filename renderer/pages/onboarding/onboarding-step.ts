import type { CredentialsState } from '@shared/connections';

/** Connect, connect agents, import memories. */
export type OnboardingStep = 1 | 2 | 3;

export const initialOnboardingStep = (
  { activeMode }: CredentialsState,
  startAtConnect = false,
): OnboardingStep => (startAtConnect || activeMode === 'none' ? 1 : 2);
