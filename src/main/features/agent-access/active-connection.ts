import type { RemoteMachine } from '@shared/machines';
import type { CredentialsService } from '../credentials/credentials.service';
import { isLoopbackBaseUrl, PROD_HOSTED_QUORINDALE_ENDPOINT } from '../credentials/server-address';
import type { WorkbenchAuthService } from '../workbench-auth/workbench-auth.service';

/** The server that agents should use, as seen from the machine they run on. */
export interface ActiveConnection {
  baseUrl: string;
  /** Empty while no server is connected. */
  apiKey: string;
  /** Why the key can't be read now. */
  keyFailure?: string;
  agentId?: string;
  /** True for a loopback address of this computer, which is another server on the machine of the agents. */
  isOutOfReach?: boolean;
}

export async function resolveActiveConnection(
  machine: RemoteMachine | null,
  credentials: CredentialsService,
  workbench?: WorkbenchAuthService,
): Promise<ActiveConnection> {
  const profile = await credentials.getActiveResolvedProfile();
  if (profile?.apiKey) {
    const { apiKey, agentId, remoteOriginalUrl } = profile;
    // We may reach the server through a tunnel, but agents on that machine use its original URL.
    const isOnMachine = machine !== null && profile.machineId === machine.id;
    const baseUrl = (isOnMachine && remoteOriginalUrl) || profile.baseUrl;
    const isOutOfReach = machine !== null && !isOnMachine && isLoopbackBaseUrl(baseUrl);
    return { baseUrl, apiKey, agentId, isOutOfReach };
  }
  const unknown = { baseUrl: profile?.baseUrl ?? PROD_HOSTED_QUORINDALE_ENDPOINT, apiKey: '' };
  try {
    return (await workbench?.resolveCurrentApiKeyForAgent()) ?? unknown;
  } catch (error) {
    return { ...unknown, keyFailure: (error as Error).message };
  }
}
