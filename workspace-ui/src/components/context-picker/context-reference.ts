import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';

/** A file or directory of the server's tree that the user has chosen. */
export interface ContextReference {
  uri: string;
  name?: string;
  type?: 'directory' | 'file';
}

export const isSameReference = (a: ContextReference, b: ContextReference): boolean =>
  trimResourceUri(a.uri) === trimResourceUri(b.uri);
