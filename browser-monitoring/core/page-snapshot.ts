import type { Client } from './client-types';
import type { Fields, ReportedEvent } from './events';

/** Describes the page as it is now, for an event that is reported later. */
export function pageSnapshot(client: Client): Fields {
  const pid = client.config()?.pid;
  return {
    url: location.href,
    timestamp: Date.now(),
    ...(pid && { pid }),
    ...(client.context && { context: client.context.toString() }),
  };
}

/** Gives every event that `action` reports these `overrides`. */
export function runWithOverrides(client: Client, overrides: Fields, action: () => void): void {
  const override = (event: ReportedEvent) => ({ ...event, overrides });
  client.on('report', override);
  try {
    action();
  } finally {
    client.off('report', override);
  }
}
