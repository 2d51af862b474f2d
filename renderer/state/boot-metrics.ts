declare global {
  interface Window {
    __KX_BOOT_METRICS__?: BootMetrics;
  }
}

/** Whole milliseconds since the start of the page's boot; a step that failed has none. */
export interface BootMetrics {
  snapshotMs?: number;
  criticalBootMs?: number;
  agentsMs?: number;
  memoriesMs?: number;
  skillsMs?: number;
  activityMs?: number;
  backgroundAllDoneMs?: number;
}

/** For whoever looks at the window from outside. */
export function setBootMetrics(metrics: BootMetrics): void {
  window.__KX_BOOT_METRICS__ = metrics;
}
