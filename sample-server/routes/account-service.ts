/*
 * Handles the account calls of a browser client: opening a session, signing in and out, and two
 * calls that check the token and return an empty result. The session is found through a cookie,
 * and each POST passes that cookie and the x-csrf-token header to accounts.checkToken before doing
 * anything else. GetSession hands out the token, so a client calls it before the others. Results
 * and refusals are wrapped in one envelope with ResponseMetadata, which the exported helpers at
 * the end build.
 */
import { textField } from '@shared/untyped-input';
import { type Answer, json } from '../http/answer';
import { bodyFields, type Call, header } from '../http/call';
import type { Refusal } from '../http/refusal';
import { get, post, type Route } from '../http/route';
import type { State } from '../state/state';

const SESSION_COOKIE = 'kx_session';
// The client checks only this cookie's presence and expiry.
const MEMBER_COOKIE = '__Host-kxauth_members';
const MEMBER_SECONDS = 30 * 24 * 3600;

export function accountServiceRoutes({ accounts }: State): Route[] {
  const checked = (call: Call) => accounts.checkToken(sessionCookie(call), header(call, 'x-csrf-token'));
  return [
    get('/GetSession', (call) => {
      // A first visit has no cookie, so openSession receives undefined. The cookie it returns is
      // sent back on each call, not just for a new session.
      const { cookie, session } = accounts.openSession(sessionCookie(call));
      const Result = {
        Authenticated: session.signedIn,
        CSRFToken: session.csrfToken,
        Principal: session.signedIn ? { Email: accounts.data.email } : undefined,
      };
      return gatewayResult(Result, [`${SESSION_COOKIE}=${cookie}; Path=/quorindale; HttpOnly; SameSite=Lax`]);
    }),
    post('/Login', (call) => {
      const session = checked(call);
      const body = bodyFields(call);
      accounts.signIn(session, textField(body, 'Email') ?? '', textField(body, 'Password') ?? '');
      return gatewayResult({ CSRFToken: session.csrfToken }, [
        `${MEMBER_COOKIE}=1; Path=/; Secure; HttpOnly; Max-Age=${MEMBER_SECONDS}`,
      ]);
    }),
    post('/RequestPasswordReset', (call) => {
      checked(call);
      return gatewayResult({});
    }),
    post('/ReportSessionActivity', (call) => {
      checked(call);
      return gatewayResult({});
    }),
    post('/Logout', (call) => {
      checked(call);
      accounts.signOut(sessionCookie(call));
      return gatewayResult({});
    }),
  ];
}

export function sessionCookie(call: Call): string | undefined {
  // The name must stand at the start of the header or after "; ". For "a=1; kx_session=abc" the
  // result is "abc", while "xkx_session=abc" or a missing header gives undefined.
  return new RegExp(`(?:^|; )${SESSION_COOKIE}=([^;]*)`).exec(header(call, 'cookie') ?? '')?.[1];
}

export function gatewayResult(Result: object, cookies: string[] = []): Answer {
  return json({ Result, ResponseMetadata: {} }, 200, cookies.length > 0 ? { 'set-cookie': cookies } : {});
}

export function gatewayRefusal({ status, code, message }: Refusal): Answer {
  // Just status 429 carries a waiting time; other refusals add no header.
  const retry = status === 429 ? { 'retry-after': '60' } : {};
  return json({ ResponseMetadata: { Error: { Code: code, Message: message } } }, status, retry);
}
