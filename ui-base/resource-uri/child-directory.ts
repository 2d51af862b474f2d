import { ROOT_URI } from './halvet-uri';

export type DirectoryCheckCode =
  'directoryNameInvalid' | 'directoryNotWritable' | 'directoryUnavailable' | 'directoryCheckFailed';

/** The error's code is also the key of its message. */
export class DirectoryCheckError extends Error {
  override readonly name = 'DirectoryCheckError';

  constructor(readonly code: DirectoryCheckCode) {
    super(code);
  }
}

// These characters would make the URI point somewhere other than the typed name.
const UNSAFE = /[\\%?#\u0000-\u001f\u007f]/;

const isStep = (segment: string) => segment === '.' || segment === '..';

/** Names are not encoded: the server takes them as they are. The parent exists, so only the new name is restricted. */
export function childDirectoryUri(parentUri: string, name: string): string {
  const parent = parentUri.replace(/\/$/, '');
  const segments = parent.slice(ROOT_URI.length).split('/');
  const isSafe =
    parent.startsWith(ROOT_URI) &&
    !UNSAFE.test(name) &&
    segments.every((segment) => segment !== '' && !isStep(segment)) &&
    name !== '' &&
    name.trim() === name &&
    !isStep(name) &&
    !name.includes('/');
  if (!isSafe) throw new DirectoryCheckError('directoryNameInvalid');
  return `${parent}/${name}`;
}
