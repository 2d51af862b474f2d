/*
 * Gives a browser monitoring client its settings and acknowledges its batches without reading them
 * here. Each address also answers the OPTIONS request that a browser sends before some
 * cross-origin calls.
 */
import { json } from '../http/answer';
import { type Call, header } from '../http/call';
import { get, options, post, type Route } from '../http/route';

const REFRESH_SECONDS = 600;

/** Accepts the interface's monitoring reports, which can be inspected through the recorder. */
export function monitoringRoutes(): Route[] {
  const settings = '/monitor_web/settings/browser-settings';
  const batch = '/monitor_browser/collect/batch/';
  const allowed = (call: Call) => ({ status: 204, headers: corsHeaders(call), body: '' });
  return [
    options(settings, allowed),
    options(batch, allowed),
    get(settings, (call) => {
      const sample = { sample_rate: 1, include_users: [], sample_granularity: 'session', rules: [] };
      const data = { sample, timestamp: Date.now(), updated_at: 1, refresh_after: REFRESH_SECONDS };
      return json({ data }, 200, corsHeaders(call));
    }),
    post(batch, (call) => json({}, 200, corsHeaders(call))),
  ];
}

function corsHeaders(call: Call) {
  // Browsers reject a wildcard origin on requests with credentials, so the caller's origin is
  // echoed. The wildcard remains for calls without an Origin header.
  return {
    'access-control-allow-origin': header(call, 'origin') ?? '*',
    'access-control-allow-credentials': 'true',
    'access-control-allow-headers': 'content-type',
  };
}
