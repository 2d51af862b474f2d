declare global {
  interface Window {
    __KX_BOOT_METRICS__?: BootMetrics;
  }
}

/** Whole milliseconds since the page began to boot. A failed step has no entry. */
export interface BootMetrics {
  snapshotMs?: number;
  criticalBootMs?: number;
  agentsMs?: number;
  memoriesMs?: number;
  skillsMs?: number;
  activityMs?: number;
  backgroundAllDoneMs?: number;
}

/** Exposes the metrics to external tools that inspect the window. */
export function setBootMetrics(metrics: BootMetrics): void {
  window.__KX_BOOT_METRICS__ = metrics;
}
