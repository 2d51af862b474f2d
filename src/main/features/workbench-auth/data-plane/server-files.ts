import type {
  DataPlaneDirListing,
  DataPlaneEntry,
  DataPlaneFileDetail,
  DataPlaneSearchHit,
  DataPlaneSearchResult,
  DirectoryCreationResult,
} from '@shared/data-plane';
import { uriBaseName } from '@shared/slash-paths';
import { type Fields, fieldsOf, isRecord, numberField, textField } from '@shared/untyped-input';
import { askServer, readResult } from './ask-server';
import type { DataFetch } from './data-fetch';

const HOME_URI = 'halvet://~/';
const SEARCH_LIMIT = 8;
const SNIPPET_LENGTH = 260;
const NAME_TAKEN_CODES = ['CONFLICT', 'ALREADY_EXISTS'];

export async function listDataPlaneDir(dataFetch: DataFetch, uri = HOME_URI): Promise<DataPlaneDirListing> {
  const query = `uri=${encodeURIComponent(uri)}&node_limit=100&output=agent`;
  const answer = readResult(await askServer(dataFetch, 'GET', `/api/v1/fs/ls?${query}`), '目录读取失败');
  if (!answer.ok) return { ...answer, entries: [] };
  const rows: unknown[] = Array.isArray(answer.result) ? answer.result : [];
  const entries = rows.flatMap((row) => readEntry(row) ?? []);
  entries.sort((a, b) => Number(b.isDir) - Number(a.isDir) || a.name.localeCompare(b.name));
  return { ok: true, entries };
}

export async function readDataPlaneFile(dataFetch: DataFetch, uri: string): Promise<DataPlaneFileDetail> {
  const path = `/api/v1/content/read?uri=${encodeURIComponent(uri)}`;
  const answer = readResult(await askServer(dataFetch, 'GET', path), '文件读取失败');
  if (!answer.ok) return answer;
  return { ok: true, detail: { content: contentOf(answer.result), name: lastSegment(uri), uri } };
}

export async function searchDataPlaneContext(
  dataFetch: DataFetch,
  query: string,
): Promise<DataPlaneSearchResult> {
  const words = query.trim();
  if (!words) return { ok: true, hits: [] };
  const body = { limit: SEARCH_LIMIT, query: words };
  const answer = readResult(await askServer(dataFetch, 'POST', '/api/v1/search/find', body), '检索失败');
  if (!answer.ok) return { ...answer, hits: [] };
  const { memories, resources } = fieldsOf(answer.result);
  const hits: unknown[] = [answer.result, memories, resources].find(Array.isArray) ?? [];
  return { ok: true, hits: hits.flatMap((hit) => readHit(fieldsOf(hit)) ?? []) };
}

export async function createDataPlaneDirectory(
  dataFetch: DataFetch,
  uri: string,
): Promise<DirectoryCreationResult> {
  const target = uri.trim();
  if (!target.startsWith('halvet://')) return { ok: false, error: '目标目录必须以 halvet:// 开头' };
  const answer = await askServer(dataFetch, 'POST', '/api/v1/fs/mkdir', { uri: target });
  if (answer.ok) return { ok: true };
  const error = answer.message || answer.text || `创建目录失败（HTTP ${answer.status}）`;
  const isTaken = answer.status === 409 || NAME_TAKEN_CODES.includes(answer.code);
  return { ok: false, error, ...(isTaken && { alreadyExists: true }) };
}

/** A row is either an object or a URI string, with a trailing slash for a directory. */
function readEntry(row: unknown): DataPlaneEntry | null {
  if (typeof row === 'string') return { uri: row, name: lastSegment(row), isDir: row.endsWith('/') };
  const fields = fieldsOf(row);
  const uri = textField(fields, 'uri') || textField(fields, 'path');
  if (!uri) return null;
  return {
    uri,
    name: textField(fields, 'name')?.trim() || lastSegment(uri),
    isDir:
      fields.isDir === true || fields.is_dir === true || fields.type === 'directory' || uri.endsWith('/'),
    size: numberField(fields, 'size'),
    updatedAt: textField(fields, 'updated_at'),
  };
}

function contentOf(result: unknown): string {
  if (result == null || typeof result === 'string') return result ?? '';
  if (isRecord(result) && 'content' in result) return String(result.content ?? '');
  return JSON.stringify(result, null, 2);
}

function readHit(hit: Fields): DataPlaneSearchHit | null {
  const uri = textField(hit, 'uri');
  if (!uri) return null;
  const text = textField(hit, 'abstract') || textField(hit, 'overview') || textField(hit, 'content') || '';
  return {
    uri,
    title: lastSegment(uri),
    snippet: text.slice(0, SNIPPET_LENGTH),
    score: numberField(hit, 'score'),
  };
}

const lastSegment = (uri: string) => uriBaseName(uri) || uri;
