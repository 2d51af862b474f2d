import { type Metric, onCLS, onFCP, onINP, onLCP, onTTFB } from 'web-vitals';
import type { Client } from '../core/client-types';
import type { Fields } from '../core/events';
import { LONG_TASK, observeTiming } from '../subjects/page-subjects';
import { listen } from '../subjects/subject-plugin';

/** The HTTP monitors report these. */
const REQUEST_INITIATORS = ['fetch', 'xmlhttprequest', 'beacon'];

/** Reports the web vitals, the phases of the page's load, and long tasks. */
export function PerformanceMonitor(client: Client): void {
  let isActive = true;
  let firstView: Fields | undefined;
  client.privateSubject?.f_view_0?.subscribe((view) => {
    firstView = view as Fields;
  });
  const reportLoad = (ev_type: string, payload: Fields) =>
    isActive && client.report({ ev_type, payload, overrides: firstView });
  const reportMetric = ({ name, value }: Metric) =>
    reportLoad('performance', { name: name.toLowerCase(), value, isSupport: true });
  const reportLongTasks = (entries: PerformanceEntry[]) =>
    client.report({
      ev_type: 'performance_longtask',
      payload: { longtasks: entries.map(({ duration }) => ({ duration })) },
    });

  for (const observe of [onTTFB, onFCP, onLCP, onCLS, onINP]) observe(reportMetric);
  const [navigation] = performance.getEntriesByType('navigation');
  if (navigation) reportLoad('performance_timing', numbersOf(navigation));
  client.pp?.observer.disconnect();
  if (client.pp?.entries.length) reportLongTasks(client.pp.entries.splice(0));

  // The library offers no way to stop observing.
  const mute = () => {
    isActive = false;
  };
  client.destroyAgent.set('performance', 'performance', [mute]);
  client.destroyAgent.set('performance', 'performance_longtask', [
    listen(client, LONG_TASK, (entry) => reportLongTasks([entry])),
  ]);
}

/** Reports how long each script, style sheet and picture took, without its address. */
export function ResourceMonitor(client: Client): void {
  const report = (entry: PerformanceEntry) => {
    const { initiatorType, duration } = entry as PerformanceResourceTiming;
    if (!REQUEST_INITIATORS.includes(initiatorType))
      client.report({ ev_type: 'resource', payload: { duration } });
  };
  const observer = observeTiming('resource', report, true);
  client.destroyAgent.set('resource', 'resource', [() => observer?.disconnect()]);
}

/** Reports how long the page took to show the result of a click or a key, where that was noticeable. */
export function ActionMonitor(client: Client): void {
  const report = ({ name, duration }: PerformanceEntry) => {
    if (name === 'click' || name === 'keydown') client.report({ ev_type: 'action', payload: { duration } });
  };
  const observer = observeTiming('event', report);
  client.destroyAgent.set('action', 'action', [() => observer?.disconnect()]);
}

const numbersOf = (entry: PerformanceEntry): Fields =>
  Object.fromEntries(Object.entries(entry.toJSON()).filter(([, value]) => typeof value === 'number'));
