/*
 * Gives a signed-in account its libraries, their spaces and members, and control over its watches.
 * Each route is built by action, which checks the token and the sign-in, reads the body and wraps
 * what the handler returns in the gateway envelope. Handlers therefore contain just the lookup or
 * change itself. They rename internal fields to the capitalised names of this interface.
 */
import { type Fields, textField } from '@shared/untyped-input';
import { bodyFields, type Call, header, required } from '../http/call';
import { missing, Refusal } from '../http/refusal';
import { post, type Route } from '../http/route';
import type { State } from '../state/state';
import { gatewayResult, sessionCookie } from './account-service';
import { readWatchChanges } from './watches';

export function memberRoutes(state: State): Route[] {
  const { accounts, watches } = state;
  // Both lists are taken once, when the routes are built. Later changes show up here only if they
  // are made in place, not if accounts.data gets a new array.
  const { libraries, users } = accounts.data;

  /** Defines an action for the signed-in account. `act` returns its `Result`. */
  const action = (name: string, act: (body: Fields, user: string) => object) =>
    post(`/${name}`, (call: Call) => {
      // The token is checked before the sign-in state, and the body is read last. A session with a
      // valid token but no sign-in gets status 401.
      const session = accounts.checkToken(sessionCookie(call), header(call, 'x-csrf-token'));
      if (!session.signedIn) throw new Refusal(401, 'SessionInvalid', 'Nobody is signed in');
      const body = bodyFields(call);
      // The second argument of act is the ID of the member that accounts.member returns for the
      // body's UserID, which may be absent.
      return gatewayResult(act(body, accounts.member(textField(body, 'UserID')).id));
    });
  const library = ({ ResourceID }: Fields) => {
    // The comparison is strict and the body is untyped, so a missing ResourceID or one of another
    // type matches no library and throws.
    const found = libraries.find(({ id }) => id === ResourceID);
    if (!found) throw missing(`Library ${ResourceID}`);
    return found;
  };

  return [
    action('ListQuorindaleCollections', () => ({
      Collections: libraries.map(({ id, name, personal }) => ({
        ResourceID: id,
        CollectionName: name,
        Version: personal ? 'developer' : 'enterprise',
        Edition: personal ? 'personal' : 'enterprise',
      })),
    })),
    action('ListQuorindaleAccounts', (body) => ({
      AccountList: library(body).spaces.map(({ id, name, isDefault }) => ({
        QuorindaleAccountID: id,
        AccountName: name,
        IsDefault: isDefault,
      })),
    })),
    action('ListQuorindaleCollectionUser', (body) => {
      const space = library(body).spaces.find(({ id }) => id === body.QuorindaleAccountID);
      // If no space has the given ID, the optional chain yields undefined for each user, and the
      // answer is an empty list rather than an error.
      const members = users.filter(({ id }) => space?.users.includes(id));
      return { Users: members.map(({ id, name }) => ({ UserID: id, UserName: name })) };
    }),
    action('GetQuorindaleCollectionUserAccess', (body) => ({
      ApiKey: accounts.member(required(body.UserID, 'UserID')).apiKey,
    })),
    action('ListQuorindaleWatches', (_, user) => ({
      WatchList: watches.of(user).map((watch) => ({
        TaskID: watch.task_id,
        resource_name: watch.resource_name,
        source_name: watch.source_name,
        Path: watch.path,
        ToURI: watch.to_uri,
        IsActive: watch.is_active,
        WatchInterval: watch.watch_interval,
        LastExecutionTime: watch.last_execution_time,
      })),
    })),
    action('UpdateQuorindaleWatch', (body, user) => {
      // The last two arguments of readWatchChanges name the body fields to read, since this
      // interface spells them its own way.
      watches.change(
        required(body.TaskID, 'TaskID'),
        user,
        readWatchChanges(body, 'IsActive', 'WatchInterval'),
      );
      return {};
    }),
    action('TriggerQuorindaleWatch', (body, user) => {
      // Unlike change and remove, trigger receives the user's files instead of the user's ID.
      watches.trigger(required(body.TaskID, 'TaskID'), state.filesOf(user));
      return {};
    }),
    action('DeleteQuorindaleWatch', (body, user) => {
      watches.remove(required(body.TaskID, 'TaskID'), user);
      return {};
    }),
  ];
}
