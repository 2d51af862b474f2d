import { unreadableFiles } from '@desktop-kit/system/unreadable-files';
import { Injectable, Logger, type OnModuleInit } from '@nestjs/common';
import type { SystemStatusSnapshot } from '@shared/desktop-kit-types';

@Injectable()
export class SystemStatusService implements OnModuleInit {
  #logger = new Logger(SystemStatusService.name);

  onModuleInit(): void {
    unreadableFiles.watch((path) => this.#logger.warn(`${path} is damaged or can't be opened`));
  }

  getSnapshot(): SystemStatusSnapshot {
    return {
      mainProcessId: process.pid,
      platform: process.platform,
      updatedAt: new Date().toISOString(),
      uptimeSeconds: Math.floor(process.uptime()),
    };
  }

  /** Reports the status immediately and then at every interval. Returns a function that unsubscribes. */
  subscribe(listener: (snapshot: SystemStatusSnapshot) => void, intervalMs: number): () => void {
    listener(this.getSnapshot());
    const timer = setInterval(() => listener(this.getSnapshot()), intervalMs).unref();
    return () => clearInterval(timer);
  }
}
