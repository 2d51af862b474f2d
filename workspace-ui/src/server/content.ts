import { REPLACED_FILE_HEADER } from '@shared/proxy';
import { uriBaseName } from '@shared/slash-paths';
import { textOrNothing } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { mimeTypeForName, sniffImageType } from './file-types';
import { get, post } from './requests';
import { requireRecord, requireText } from './response-fields';

interface ReadRange {
  /** The most lines to return. The whole file by default. */
  limit?: number;
  /** Returns the file as it is stored. Otherwise the server may leave out what only it uses. */
  raw?: boolean;
}

interface TextWrite {
  asWiki?: boolean;
  /** The URI in the one spelling under which drafts are kept. A new write ends an earlier one of the same file. */
  draftAddress?: string;
}

export const WHOLE_FILE = -1;

const ABSTRACT_NOT_READY = /^# halvet:\/\/.* \[Directory abstract is not ready\]$/;
const OVERVIEW_NOT_READY = /^# (.*)\n\n\[Directory overview is not ready\]$/;

export async function readText(
  client: KxClient,
  uri: string,
  { limit = WHOLE_FILE, raw = false }: ReadRange = {},
  options?: RequestOptions,
): Promise<string> {
  return requireText(await get(client, ApiPaths.contentRead, { uri, limit, raw }, options), 'file content');
}

/** Returns a directory's abstract or overview, or an empty text if the server hasn't written it yet. */
export async function readSummary(
  client: KxClient,
  uri: string,
  level: 'abstract' | 'overview',
  options?: RequestOptions,
): Promise<string> {
  const path = level === 'abstract' ? ApiPaths.contentAbstract : ApiPaths.contentOverview;
  const text = textOrNothing(await get(client, path, { uri }, options)) ?? '';
  return isPlaceholder(text, uri) ? '' : text;
}

/** Returns the stored bytes, typed after the file's name and content. */
export async function downloadResource(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<Blob> {
  const file = await client.request<Blob>({
    method: 'GET',
    path: ApiPaths.contentDownload,
    query: { uri },
    responseType: 'blob',
    options,
  });
  return sniffImageType(file, mimeTypeForName(uri));
}

/**
 * Replaces a file's text. For a wiki page, the server merges it with its own snapshot of the page. Returns the
 * task that indexes the new text, if the server has queued one.
 */
export async function writeText(
  client: KxClient,
  uri: string,
  content: string,
  { asWiki = false, draftAddress }: TextWrite = {},
  options?: RequestOptions,
): Promise<{ indexTaskId?: string }> {
  const merging = asWiki && { resolve_conflicts: true, use_snapshot: true };
  const body = { uri, mode: 'replace', content, ...merging };
  const headers = draftAddress ? { [REPLACED_FILE_HEADER]: encodeURIComponent(draftAddress) } : undefined;
  const result = await client.request({
    method: 'POST',
    path: ApiPaths.contentWrite,
    headers,
    body,
    options,
  });
  const answer = requireRecord(result, 'confirmation');
  const isIndexing = answer.semantic_status === 'queued' || answer.vector_status === 'queued';
  return { indexTaskId: isIndexing ? textOrNothing(answer.task_id) : undefined };
}

/** Has the server index a resource again, in a task. */
export async function reindex(client: KxClient, uri: string, options?: RequestOptions): Promise<void> {
  await post(client, ApiPaths.contentReindex, { uri, wait: false }, options);
}

function isPlaceholder(summary: string, uri: string): boolean {
  const text = summary.trimEnd().replaceAll('\r\n', '\n');
  const heading = OVERVIEW_NOT_READY.exec(text)?.[1];
  return (
    ABSTRACT_NOT_READY.test(text) || heading === uriBaseName(uri) || heading?.startsWith('halvet://') === true
  );
}
