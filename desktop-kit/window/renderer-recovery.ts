import type { RendererRecovery as RecoveryConfig } from '../config';

interface RecoveryActions {
  reload(reason: string): void;
  /** Called when the reload limit is reached. */
  giveUp(reason: string): void;
}

/** Decides when to reload a failed page, and when to give up. */
export class RendererRecovery {
  #readyAt = 0;
  #reloads: number[] = [];
  #awaitingReady?: NodeJS.Timeout;

  constructor(
    private readonly config: RecoveryConfig,
    private readonly actions: RecoveryActions,
  ) {}

  /** Starts the timeout within which the page must become ready. */
  loading(): void {
    clearTimeout(this.#awaitingReady);
    const { rendererReadyTimeoutMs } = this.config;
    this.#awaitingReady = setTimeout(() => this.failed('it did not get ready'), rendererReadyTimeoutMs);
  }

  ready(): void {
    clearTimeout(this.#awaitingReady);
    this.#readyAt = performance.now();
  }

  failed(reason: string): void {
    clearTimeout(this.#awaitingReady);
    if (!this.config.enabled) return;
    const { healthyAfterMs, maxReloads, reloadWindowMs } = this.config;
    const now = performance.now();
    const wasHealthy = this.#readyAt > 0 && now - this.#readyAt >= healthyAfterMs;
    this.#readyAt = 0;
    this.#reloads = wasHealthy ? [] : this.#reloads.filter((time) => now - time < reloadWindowMs);
    if (this.#reloads.length >= maxReloads) this.actions.giveUp(reason);
    else {
      this.#reloads.push(now);
      this.actions.reload(reason);
    }
  }
}
