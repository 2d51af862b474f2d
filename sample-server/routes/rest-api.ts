/*
 * Assembles the whole API from the route groups and decides who is calling. Each group receives
 * the same state, and their routes are flattened into one list. Every route in that list is
 * wrapped so that the caller is identified first and the handler gets the user and that user's
 * view of the files. An API key is tried before a browser session, and a call with neither ends in
 * a 401 refusal.
 */
import { refused } from '../http/answer';
import { type Call, header } from '../http/call';
import { Refusal } from '../http/refusal';
import type { Area } from '../http/route';
import type { State } from '../state/state';
import { accessRoutes } from './access';
import { accountServiceRoutes, gatewayRefusal, sessionCookie } from './account-service';
import { type BotOptions, botRoutes } from './bot';
import { compileRoutes } from './compile';
import { contentRoutes } from './content';
import { experienceRoutes } from './experiences';
import { fileRoutes } from './files';
import { mcpRoutes } from './mcp';
import { memberRoutes } from './member-api';
import { privacyRoutes } from './privacy';
import { resourceRoutes } from './resources';
import type { RestRoute } from './rest-call';
import { searchRoutes } from './search';
import { sessionRoutes } from './sessions';
import { skillRoutes } from './skills';
import { snapshotRoutes } from './snapshots';
import { healthRoute, systemRoutes } from './system';
import { taskRoutes } from './tasks';
import { watchRoutes } from './watches';

/**
 * Serves the API twice over one state: directly at the root, and as the hosted service below `/quorindale`.
 */
export function apiAreas(state: State, bot: BotOptions): Area[] {
  const routes: RestRoute[] = [
    systemRoutes(state),
    fileRoutes(state),
    contentRoutes(state),
    searchRoutes(),
    sessionRoutes(state),
    taskRoutes(state),
    resourceRoutes(state),
    skillRoutes(state),
    snapshotRoutes(state),
    compileRoutes(state),
    watchRoutes(state),
    accessRoutes(state),
    privacyRoutes(),
    experienceRoutes(state),
    botRoutes(state, bot),
    mcpRoutes(),
  ].flat();
  // Both REST areas spread this one object, so they cannot drift apart. The health route stands
  // outside the wrapped list, because callerOf would refuse a call without credentials.
  const rest: Omit<Area, 'prefix'> = {
    refuse: refused,
    routes: [
      healthRoute((call) => userOfKey(state, call)),
      ...routes.map((route) => ({
        ...route,
        // The caller is resolved anew on each call, before the route's own handler runs. If
        // callerOf throws, the handler is never reached, so handlers can rely on user and files.
        handle: (call: Call) => {
          const user = callerOf(state, call);
          return route.handle({ ...call, user, files: state.filesOf(user) });
        },
      })),
    ],
  };
  // The prefixes overlap and run from the most specific to the empty one, which fits every path.
  // The account and member routes are not wrapped above, so no user is resolved for them here.
  return [
    {
      prefix: '/quorindale/auth/api/quorindale/auth',
      routes: accountServiceRoutes(state),
      refuse: gatewayRefusal,
    },
    { prefix: '/quorindale/api/quorindale', routes: memberRoutes(state), refuse: gatewayRefusal },
    { prefix: '/quorindale', ...rest },
    { prefix: '', ...rest },
  ];
}

/**
 * A valid key settles the matter, and neither cookie nor token is looked at. Otherwise the session
 * must exist and be signed in.
 */
function callerOf(state: State, call: Call): string {
  const byKey = userOfKey(state, call);
  if (byKey) return byKey;
  const cookie = sessionCookie(call);
  if (!state.accounts.session(cookie)?.signedIn) {
    throw new Refusal(401, 'UNAUTHENTICATED', 'The API key or the session is not valid');
  }
  // A browser attaches the cookie by itself, so a call that may change something must also show
  // the token in a header. GET is exempt.
  if (call.method !== 'GET') state.accounts.checkToken(cookie, header(call, 'x-csrf-token'));
  return state.accounts.member(header(call, 'x-quorindale-user')).id;
}

/**
 * The scheme matches in any letter case. x-api-key is read only if there is no bearer value: a
 * wrong bearer key does not fall back to it, while another scheme such as Basic does.
 */
function userOfKey({ accounts }: State, call: Call): string | undefined {
  const bearer = /^Bearer (.+)$/i.exec(header(call, 'authorization') ?? '')?.[1];
  return accounts.userOfKey(bearer ?? header(call, 'x-api-key'));
}
