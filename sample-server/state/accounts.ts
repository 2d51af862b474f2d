import { randomBytes } from 'node:crypto';
import { Refusal } from '../http/refusal';

export interface User {
  id: string;
  name: string;
  apiKey: string;
}
/** A library of the hosted service; a personal one has no spaces of its own. */
interface Library {
  id: string;
  name: string;
  personal?: boolean;
  spaces: { id: string; name: string; isDefault?: boolean; users: string[] }[];
}

interface WebSession {
  csrfToken: string;
  signedIn: boolean;
}
export interface AccountData {
  email: string;
  password: string;
  /** The first user is the default one. */
  users: User[];
  libraries: Library[];
  /** Keyed by the value of the session cookie. */
  sessions: Map<string, WebSession>;
}

/** One e-mail account of the hosted service, and the users that it may act for. */
export class Accounts {
  constructor(readonly data: AccountData) {}

  userOfKey(apiKey: string | undefined): string | undefined {
    return this.data.users.find((user) => user.apiKey === apiKey)?.id;
  }

  /** Returns the selected user, or the main user for a library that has none. */
  member(id: string | undefined): User {
    return this.data.users.find((user) => user.id === id) ?? this.data.users[0]!;
  }

  session(cookie: string | undefined): WebSession | undefined {
    return this.data.sessions.get(cookie ?? '');
  }

  /** Returns the session of a cookie, or a new one if there is none. */
  openSession(cookie: string | undefined): { cookie: string; session: WebSession } {
    const held = this.session(cookie);
    if (held && cookie) return { cookie, session: held };
    const created = { cookie: newSecret(), session: { csrfToken: newSecret(), signedIn: false } };
    this.data.sessions.set(created.cookie, created.session);
    return created;
  }

  /** Checks the CSRF token, which every write must carry. */
  checkToken(cookie: string | undefined, token: string | undefined): WebSession {
    const session = this.session(cookie);
    if (!session) throw new Refusal(401, 'SessionInvalid', 'The session has expired');
    if (session.csrfToken !== token) throw new Refusal(403, 'CsrfInvalid', 'The CSRF token is stale');
    return session;
  }

  signIn(session: WebSession, email: string, password: string): void {
    if (session.signedIn) {
      throw new Refusal(409, 'EmailAccountAlreadyActive', 'An e-mail account is signed in already');
    }
    if (email !== this.data.email || password !== this.data.password) {
      throw new Refusal(401, 'LoginFailed', 'The e-mail address or the password is wrong');
    }
    Object.assign(session, { signedIn: true, csrfToken: newSecret() });
  }

  signOut(cookie: string | undefined): void {
    this.data.sessions.delete(cookie ?? '');
  }

  expireSessions(): void {
    this.data.sessions.clear();
  }

  renewTokens(): void {
    for (const session of this.data.sessions.values()) session.csrfToken = newSecret();
  }
}

export function newSecret(): string {
  return randomBytes(18).toString('base64url');
}
