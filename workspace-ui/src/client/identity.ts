/** A fixed value, or a function that is called for each request. */
export type IdentityValue = string | (() => string | undefined | Promise<string | undefined>);

/** The identity that a request is made for. */
export interface IdentityOptions {
  apiKey?: IdentityValue;
  accountId?: IdentityValue;
  userId?: IdentityValue;
  resourceId?: IdentityValue;
}

export type IdentityKey = keyof IdentityOptions;
export type Identity = Partial<Record<IdentityKey, string>>;

/** The headers that carry the identity; sent in lower case. */
const identityHeaders = {
  apiKey: 'X-API-Key',
  accountId: 'X-Quorindale-Account',
  userId: 'X-Quorindale-User',
  resourceId: 'V-Resource-Id',
} as const satisfies Record<IdentityKey, string>;

export const IDENTITY_KEYS = Object.keys(identityHeaders) as IdentityKey[];

export async function resolveIdentity(options: IdentityOptions = {}): Promise<Identity> {
  const identity: Identity = {};
  for (const key of IDENTITY_KEYS) {
    const option = options[key];
    const value = typeof option === 'function' ? await option() : option;
    if (value != null) identity[key] = value;
  }
  return identity;
}

/** A request's values override the client's individually. An empty value removes its header. */
export async function resolveMergedIdentity(
  client: IdentityOptions,
  request: IdentityOptions = {},
): Promise<Identity> {
  return { ...(await resolveIdentity(client)), ...(await resolveIdentity(request)) };
}

export function identityHeaderRecord(identity: Identity): Record<string, string> {
  const headers: Record<string, string> = {};
  for (const key of IDENTITY_KEYS) {
    const value = identity[key]?.trim();
    if (value) headers[identityHeaders[key].toLowerCase()] = value;
  }
  return headers;
}
