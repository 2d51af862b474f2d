import { rowsOf, withQuery } from '@main/features/workbench-auth/target-server';
import type { ServerResult } from '@main/shared/server-result';
import { trimTrailingSlashes, uriBaseName } from '@shared/slash-paths';
import { type Fields, fieldsOf, isRecord, parseJson, textField } from '@shared/untyped-input';

/** The messages that one commit moved out of a session, with the memories extracted from them. */
export interface Archive {
  name: string;
  uri: string;
}

/** Sends a GET request to a server. Never throws. */
export type Look = (path: string) => Promise<ServerResult>;

/** Lists a session's archives, latest first, together with the listing's response. */
export async function listArchives(
  look: Look,
  sessionUri: string,
  limit: number,
): Promise<{ archives: Archive[]; response: ServerResult }> {
  const historyUri = `${sessionUri}/history`;
  const response = await look(withQuery('/api/v1/fs/ls', { uri: historyUri, node_limit: limit }));
  const archives = rowsOf(response)
    .map((row) => readArchive(fieldsOf(row), historyUri))
    .filter(({ name }) => name.includes('archive_'))
    .sort(
      (a, b) => extractArchiveOrderKey(b.name) - extractArchiveOrderKey(a.name) || (a.name < b.name ? 1 : -1),
    );
  return { archives, response };
}

export function memoryDiffUriOf(archiveUri: string): string {
  return `${trimTrailingSlashes(archiveUri)}/memory_diff.json`;
}

/** Returns undefined if the diff is missing or isn't JSON. */
export async function readMemoryDiff(look: Look, memoryDiffUri: string): Promise<unknown> {
  const response = await look(withQuery('/api/v1/content/read', { uri: memoryDiffUri }));
  if (!response.ok) return undefined;
  const { result } = response;
  const content = isRecord(result) ? (result.content ?? result) : result;
  return typeof content === 'string' ? parseJson(content) : content;
}

/** Archives are sorted by number: as strings, the tenth would come before the ninth. */
export function extractArchiveOrderKey(nameOrUri: string): number {
  return Number(/archive_(\d+)/i.exec(nameOrUri)?.[1] ?? -1);
}

function readArchive(row: Fields, historyUri: string): Archive {
  const named = textField(row, 'name') ?? '';
  const uri = trimTrailingSlashes(textField(row, 'uri') || `${historyUri}/${named}`);
  return { name: named || uriBaseName(uri), uri };
}
