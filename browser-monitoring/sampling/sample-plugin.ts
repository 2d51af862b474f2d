import type { BrowserConfig } from '../config/browser-config';
import type { Client } from '../core/client-types';
import type { MonitoringEvent } from '../core/events';
import { matchesFilter } from './sample-filter';

/** Drops the events that sampling leaves out, and marks the others with the rate that they stand for. */
export function SamplePlugin(client: Client): void {
  client.on('start', () => {
    const sessionDraw = Math.random();
    let config = client.config()!;
    client.on('config', () => {
      const next = client.config()!;
      if ((next.sampleConfigVersion ?? 0) !== (config.sampleConfigVersion ?? 0)) config = next;
    });
    client.on('build', (event) => {
      const sample_rate = sampleRate(client, config, sessionDraw, event);
      return sample_rate !== undefined && { ...event, common: { ...event.common, sample_rate } };
    });
  });
}

/** Returns undefined for an event to drop. Monitors that can't be sampled again in this session are stopped. */
function sampleRate(
  client: Client,
  { sample, userId }: BrowserConfig,
  sessionDraw: number,
  event: MonitoringEvent,
): unknown {
  if (sample.include_users.includes(userId)) return 1;
  const isPerSession = sample.sample_granularity === 'session';
  const hits = (rate: number) => (isPerSession ? (sample.r ?? sessionDraw) : Math.random()) < rate;
  if (!hits(sample.sample_rate)) {
    if (isPerSession) client.destroy();
    return undefined;
  }

  const rule = sample.rules[event.ev_type];
  if (!rule) return sample.sample_rate;
  const conditions = rule.conditional_sample_rules ?? [];
  if (rule.enable) {
    if (event.common.sample_rate) return event.common.sample_rate;
    const { sample_rate } = conditions.find(({ filter }) => matchesFilter(filter, event)) ?? rule;
    if (hits(sample_rate)) return sample_rate * sample.sample_rate;
  }
  if (isPerSession && !(rule.enable && conditions.length)) client.destroyAgent.removeByEvType(event.ev_type);
  return undefined;
}
