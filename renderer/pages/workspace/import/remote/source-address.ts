import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';
import { detectRemoteResourceKind } from './detect-remote-resource-kind';
import { DEFAULT_GIT_USERNAME, type RemoteImportFormValues } from './remote-import-form';

export interface GitCredentials {
  token: string;
  username: string;
}

/** The address of a git host, split before and after the name and password that may stand in it. */
const WITH_USER = /^(https:\/\/)([^/?#\\]*)@(.*)$/is;
/** GitHub also accepts a token in place of the name. */
const GITHUB_TOKEN = /^(?:ghp|github_pat)_/;

/**
 * Takes the credentials out of a repository's address, which the server stores and shows to others. A name without a
 * password stays, since it may be part of the address.
 */
export function readSourceAddress({ url, resourceType }: RemoteImportFormValues): {
  address: string;
  credentials?: GitCredentials;
} {
  const typed = url.trim();
  // The server tells repositories by their address, so one that was typed into another form counts, too.
  const isRepository = resourceType === 'git' || detectRemoteResourceKind(typed) === 'git';
  const [, scheme, user = '', rest] = (isRepository && WITH_USER.exec(typed)) || [];
  const [name = '', ...others] = user.split(':');
  const password = decodeUriSegment(others.join(':'));
  const username = decodeUriSegment(name);
  const isToken = !password && GITHUB_TOKEN.test(username);
  if (!password && !isToken) return { address: typed };
  const credentials = isToken
    ? { token: username, username: DEFAULT_GIT_USERNAME }
    : { token: password, username: username || DEFAULT_GIT_USERNAME };
  return { address: `${scheme}${rest}`, credentials };
}
