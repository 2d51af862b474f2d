/*
 * Builds the initial account data: one e-mail login, its three users and the sample libraries. The
 * caller's options replace the e-mail address, the password and the first user's key, and what
 * they leave out gets a default or a fresh secret. `MAIN_USER` must stay first, because
 * `Accounts.member` falls back to `users[0]`.
 */
import type { SampleServerOptions } from './server-record';
import { type AccountData, newSecret } from './state/accounts';

/** The default user of the sample content. */
export const MAIN_USER = 'lin.yue';
export const GROUPS = { engineering: ['lin.yue', 'mara'], operations: ['jonas'] };

export function startAccounts(given: SampleServerOptions): AccountData {
  // The default also applies when `given.apiKey` is undefined, so the first user then gets a
  // random key too.
  const user = (id: string, name: string, apiKey = `kx-${newSecret()}`) => ({ id, name, apiKey });
  return {
    email: given.email?.toLowerCase() ?? 'lin.yue@skerryway.example',
    password: given.password ?? newSecret(),
    users: [user(MAIN_USER, '林越', given.apiKey), user('mara', 'Mara'), user('jonas', 'Jonas')],
    libraries: [
      {
        id: 'skerryway',
        name: '渡线 Skerryway',
        spaces: [
          { id: 'tickets', name: 'Tickets and gates', isDefault: true, users: [MAIN_USER, 'mara'] },
          { id: 'operations', name: 'Operations', users: ['jonas', MAIN_USER] },
        ],
      },
      { id: 'personal', name: '林越的个人库', personal: true, spaces: [] },
      ...(given.libraries ?? []).map((name, index) => ({
        id: `library-${index + 1}`,
        name,
        personal: true,
        spaces: [],
      })),
    ],
    sessions: new Map(),
  };
}
