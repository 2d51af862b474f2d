/*
 * Lists the caller's watches and changes them. The reading of changes is exported, with the field
 * names as parameters, so that another API can share it.
 */
import { booleanField, type Fields, numberField } from '@shared/untyped-input';
import { ok } from '../http/answer';
import { bodyFields } from '../http/call';
import { get, patch } from '../http/route';
import type { State } from '../state/state';
import type { Watch } from '../state/watches';
import type { RestRoute } from './rest-call';

export function watchRoutes({ watches }: State): RestRoute[] {
  return [
    get('/api/v1/watches', ({ user }) => ok(watches.of(user))),
    patch('/api/v1/watches/:id', (call) => {
      const body = bodyFields(call);
      const changes = readWatchChanges(body, 'is_active', 'watch_interval');
      return ok(watches.change(call.params.id!, call.user, changes));
    }),
  ];
}

/** Both watch APIs change the same two fields, under different names. */
export function readWatchChanges(body: Fields, activeName: string, intervalName: string): Partial<Watch> {
  // A field that was not sent is left out instead of being set to undefined, so a merge keeps its
  // old value. The tests compare with undefined because false and 0 are real changes: spreading
  // false adds nothing, but { is_active: false } is kept.
  const is_active = booleanField(body, activeName);
  const watch_interval = numberField(body, intervalName);
  return {
    ...(is_active !== undefined && { is_active }),
    ...(watch_interval !== undefined && { watch_interval }),
  };
}
