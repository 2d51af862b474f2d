import { recordOrEmpty } from '@ui-base/records/plain-object';
import { decodedResourceUri, isHalvetUri, isHomeUserPair } from '@ui-base/resource-uri/halvet-uri';
import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { ApiRequest } from '../kx-client';

/** The URIs that a write has changed. An empty list means that any may have changed. */
export type ChangedUris = readonly string[];

const URI_FIELDS = ['uri', 'from_uri', 'to_uri', 'to', 'parent'];

export function urisChangedBy({ query, body }: ApiRequest): ChangedUris {
  const fields = { ...query, ...recordOrEmpty(body) };
  const uris = URI_FIELDS.flatMap((name) => fields[name] ?? []);
  // The console also accepts the id of a node, which doesn't tell where it is.
  return uris.every((uri) => typeof uri === 'string' && isHalvetUri(uri)) ? (uris as string[]) : [];
}

/** Returns false only if the directory certainly looks as before. */
export function mayHaveChanged(directory: string, changed: ChangedUris): boolean {
  const listed = decodedResourceUri(directory);
  return (
    changed.length === 0 ||
    changed
      .map(decodedResourceUri)
      .some(
        (uri) =>
          isHomeUserPair(uri, listed) || isSameOrDescendant(uri, listed) || isSameOrDescendant(listed, uri),
      )
  );
}
