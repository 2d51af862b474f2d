import { Injectable } from '@nestjs/common';
import type { ProfileSummary } from '@shared/connections';

/** The active API-key connection with its key in clear; it never leaves the main process. */
export interface ResolvedApiKeyProfile extends ProfileSummary {
  apiKey: string;
}

@Injectable()
export class CredentialsService {
  async getActiveResolvedProfile(): Promise<ResolvedApiKeyProfile | null> {
    return null;
  }
}
