export interface PartitionCookie {
  name: string;
  value: string;
  /** Seconds since 1970; absent for a cookie that ends with the session. */
  expirationDate?: number;
}

/** An HTTP client with a cookie jar of its own that outlives the application. */
export interface PartitionSession {
  fetch(url: string, options?: RequestInit): Promise<Response>;
  getCookies(filter: { name?: string; url?: string }): Promise<PartitionCookie[]>;
  flushCookies(): Promise<void>;
  clearStorageData(): Promise<void>;
}

export class SystemSessionService {
  async prepare(_partition: string, _allowedPermissions: string[]): Promise<PartitionSession> {
    throw new Error('not ready');
  }
}
