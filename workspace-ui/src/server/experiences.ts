import { uriBaseName } from '@shared/slash-paths';
import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { DirectoryEntry } from './directory-pages';
import { isEntryList } from './directory-pages';
import { canonicalUri, readAttributes } from './files';
import { isExperienceFile } from './path-rules';

export interface ExperiencePage {
  items: DirectoryEntry[];
  hasMore: boolean;
}

export interface TrajectoryLink {
  uri: string;
  name: string;
  description?: string;
}

/** UTC calendar dates, both included. */
export interface DateWindow {
  startDate?: string;
  endDate?: string;
}

const PAGE_SIZE = 20;
const DAY_MS = 86_400_000;

/** Returns the last `days` days, today included. Zero days mean all time. */
export function experienceDateWindow(days: number): DateWindow {
  if (days <= 0) return {};
  const now = Date.now();
  const dateOf = (time: number) => new Date(time).toISOString().slice(0, 10);
  return { startDate: dateOf(now - (days - 1) * DAY_MS), endDate: dateOf(now) };
}

/** Returns one page of a directory's experiences, the latest first. Pages count from 0. */
export async function listExperienceFiles(
  client: KxClient,
  directoryUri: string,
  page: number,
  options?: RequestOptions,
): Promise<ExperiencePage> {
  const uri = await canonicalUri(client, directoryUri, options);
  const { result, hasMore } = await client.requestEnvelope({
    method: 'GET',
    path: ApiPaths.fsLs,
    query: {
      uri,
      output: 'original',
      limit: PAGE_SIZE,
      offset: page * PAGE_SIZE,
      sort_by: 'mtime',
      sort_order: 'desc',
    },
    options,
  });
  if (!isEntryList(result)) throw new Error('Invalid Experience listing');
  const prefix = `${trimResourceUri(uri)}/`;
  const items = result.filter(
    (entry) => !entry.isDir && entry.uri.startsWith(prefix) && isExperienceFile(entry.uri),
  );
  return { items, hasMore };
}

/** Returns the trajectories that an experience was derived from. */
export async function listExperienceLinks(
  client: KxClient,
  fileUri: string,
  options?: RequestOptions,
): Promise<TrajectoryLink[]> {
  const uri = await canonicalUri(client, fileUri, options);
  const { attrs } = await readAttributes(client, uri, options);
  const links = recordOrEmpty(attrs.memory).links ?? [];
  if (!Array.isArray(links)) throw new Error('Invalid Experience links');
  const prefix = `${uri.split('/memories/experiences/')[0]}/memories/trajectories/`;
  const found = new Map<string, TrajectoryLink>();
  for (const link of links.map(recordOrEmpty)) {
    const target = textOrNothing(link.to_uri);
    if (link.link_type !== 'derived_from' || !target?.startsWith(prefix) || found.has(target)) continue;
    const description = textOrNothing(link.description) ?? textOrNothing(link.match_text);
    found.set(target, { uri: target, name: uriBaseName(target), description });
  }
  return [...found.values()];
}
