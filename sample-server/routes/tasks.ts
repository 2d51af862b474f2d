/*
 * Lets users list, inspect and cancel background tasks. The caller's id goes into every request to
 * the task store.
 */
import { ok } from '../http/answer';
import { queryNumber } from '../http/call';
import { get, post } from '../http/route';
import type { State } from '../state/state';
import type { RestRoute } from './rest-call';

export function taskRoutes({ tasks }: State): RestRoute[] {
  return [
    get('/api/v1/tasks', ({ query, user }) => {
      // Only filters with a non-empty value take part, and a task must match them all. Without
      // any, every holds for each task and the list is limited by number alone.
      const wanted = (['status', 'task_type', 'resource_id'] as const).filter((name) => query.get(name));
      return ok(
        tasks
          .of(user)
          .filter((task) => wanted.every((name) => task[name] === query.get(name)))
          .slice(0, queryNumber(query, 'limit', 50)),
      );
    }),
    get('/api/v1/tasks/:id', ({ params, query, user }) => {
      // Events are added only for the exact text "true".
      const { task, events } = tasks.get(params.id!, user);
      return ok(query.get('include_events') === 'true' ? { ...task, execution_events: { events } } : task);
    }),
    post('/api/v1/tasks/:id/cancel', ({ params, user }) => {
      const { task_id, status } = tasks.cancel(params.id!, user);
      return ok({ task_id, status });
    }),
  ];
}
