/*
 * Reports whether the server is up and how much it holds. Health is a plain route that takes its
 * way of recognising a user as a parameter, whereas status is an authenticated one.
 */
import { PRODUCT_SETTINGS } from '@config/product.config';
import { json, ok } from '../http/answer';
import { get, type Route } from '../http/route';
import type { State } from '../state/state';
import type { RestRoute } from './rest-call';

/** Needs no authentication. With a key, the response also identifies the user. */
export function healthRoute(userOf: (call: Parameters<Route['handle']>[0]) => string | undefined): Route {
  return get('/health', (call) =>
    json({
      status: 'ok',
      healthy: true,
      version: PRODUCT_SETTINGS.version,
      auth_mode: 'api_key',
      account_id: 'sample',
      user_id: userOf(call),
    }),
  );
}

/**
 * Users and nodes are counted across the whole server, but running tasks only for the caller. The
 * node count walks the entire tree on each call.
 */
export function systemRoutes({ tree, tasks, accounts }: State): RestRoute[] {
  return [
    get('/api/v1/system/status', ({ user }) =>
      ok({
        server: 'sample',
        version: PRODUCT_SETTINGS.version,
        user,
        users: accounts.data.users.length,
        nodes: [...tree.walk('halvet://')].length,
        tasks_running: tasks.of(user).filter(({ status }) => status === 'running').length,
      }),
    ),
  ];
}
