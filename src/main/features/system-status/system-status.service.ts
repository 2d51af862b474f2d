import { Injectable } from '@nestjs/common';
import type { SystemStatusSnapshot } from '@shared/kit-records';

@Injectable()
export class SystemStatusService {
  getSnapshot(): SystemStatusSnapshot {
    return {
      mainProcessId: process.pid,
      platform: process.platform,
      updatedAt: new Date().toISOString(),
      uptimeSeconds: Math.floor(process.uptime()),
    };
  }

  /** Tells the state at once and then at every interval; answers the operation that stops it. */
  subscribe(listener: (snapshot: SystemStatusSnapshot) => void, intervalMs: number): () => void {
    listener(this.getSnapshot());
    const timer = setInterval(() => listener(this.getSnapshot()), intervalMs).unref();
    return () => clearInterval(timer);
  }
}
