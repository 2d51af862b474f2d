import { fieldsOf } from '@shared/untyped-input';
import { ok } from '../http/answer';
import { bodyFields, queryNumber, required } from '../http/call';
import { forbidden, invalid } from '../http/refusal';
import { get, put } from '../http/route';
import type { State } from '../state/state';
import type { Acl, AclEntry } from '../tree/access';
import { isWithin, RESOURCES } from '../tree/address';
import type { RestCall, RestRoute } from './rest-call';

export function accessRoutes({ rights, accounts, groups }: State): RestRoute[] {
  /** Echo the URI as it was sent, since clients compare the two. */
  const report = (uri: string, address: string) => {
    const own = rights.lists.get(address);
    return ok({
      uri,
      acl_mode: own ? (own.restricted ? 'restricted' : 'inherit') : 'none',
      direct_entries: own?.entries ?? [],
      inherited_entries: rights.inherited(address),
      effective_entries: rights.effective(address),
    });
  };
  const managed = ({ files, user }: RestCall, uri: string): string => {
    const address = files.locate(uri);
    files.tree.node(address);
    if (address === RESOURCES || !isWithin(address, RESOURCES))
      throw invalid(`${address} has no access list`);
    if (rights.of(address, user) !== 'manage') throw forbidden(`${address} is managed by others`);
    return address;
  };
  return [
    get('/api/v1/acl', (call) => {
      const uri = required(call.query.get('uri'), 'uri');
      return report(uri, managed(call, uri));
    }),
    put('/api/v1/acl', (call) => {
      const body = bodyFields(call);
      const uri = required(body.uri, 'uri');
      const address = managed(call, uri);
      const acl = readAcl(body);
      if (!acl.restricted && acl.entries.length === 0) rights.lists.delete(address);
      else rights.lists.set(address, acl);
      return report(uri, address);
    }),
    get('/api/v1/admin/accounts/:account/users', ({ query }) => {
      const wanted = (query.get('query') ?? '').toLowerCase();
      const users = accounts.data.users.filter(({ id, name }) =>
        `${id} ${name}`.toLowerCase().includes(wanted),
      );
      const limit = queryNumber(query, 'limit', 20);
      const start = (queryNumber(query, 'page', 1) - 1) * limit;
      return ok({
        users: users.slice(start, start + limit).map(({ id, name }) => ({ user_id: id, user_name: name })),
        total: users.length,
      });
    }),
    get('/api/v1/admin/accounts/:account/groups', () =>
      ok(Object.entries(groups).map(([group_id, users]) => ({ group_id, users }))),
    ),
  ];
}

/** Parses `{ acl_mode, entries }` as clients send it. */
export function readAcl(sent: unknown): Acl {
  const { acl_mode, entries } = fieldsOf(sent);
  if (!Array.isArray(entries)) throw invalid('"entries" is no list');
  return {
    restricted: acl_mode === 'restricted',
    entries: entries.map((entry): AclEntry => {
      const { principal, level } = fieldsOf(entry);
      if (typeof principal !== 'string' || !/^(?:user:(?:\*|[^\s:*]+)|group:[^\s:*]+)$/.test(principal)) {
        throw invalid(`Not a principal: ${principal}`);
      }
      if (level !== 'read' && level !== 'write' && level !== 'manage') throw invalid(`Not a level: ${level}`);
      return { principal, level };
    }),
  };
}
