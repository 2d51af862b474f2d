import { uriBaseName } from '@shared/slash-paths';
import { isPlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { type DirectoryEntry, requestListing } from './directory-pages';
import {
  EXPERIENCE_OUTCOMES,
  EXPERIENCE_PAGE_SIZE,
  type ExperiencePage,
  type OutcomeCount,
  type Trajectory,
} from './experience-records';
import { canonicalUri, readAttributes } from './files';
import { isExperienceFile } from './path-rules';
import { get } from './requests';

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
): Promise<ExperiencePage<DirectoryEntry>> {
  const uri = await canonicalUri(client, directoryUri, options);
  const query = {
    uri,
    output: 'original',
    limit: EXPERIENCE_PAGE_SIZE,
    offset: page * EXPERIENCE_PAGE_SIZE,
    sort_by: 'mtime',
    sort_order: 'desc',
  };
  const { entries, hasMore } = await requestListing(client, query, options);
  if (!entries) throw new Error('Invalid Experience listing');
  const prefix = `${trimResourceUri(uri)}/`;
  const items = entries.filter(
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

export async function fetchExperienceOutcomes(
  client: KxClient,
  uri: string,
  { startDate, endDate }: DateWindow,
  options?: RequestOptions,
): Promise<OutcomeCount[]> {
  const query = { experience_uri: uri, start_date: startDate, end_date: endDate };
  const answer = await get(client, ApiPaths.experienceOutcomes, query, options);
  const { outcome_distribution: counts } = recordOrEmpty(answer);
  if (!Array.isArray(counts) || !counts.every(isOutcomeCount)) throw new Error('Invalid Experience outcomes');
  return counts;
}

export async function fetchExperienceTrajectories(
  client: KxClient,
  uri: string,
  { offset, startDate, endDate }: DateWindow & { offset: number },
  options?: RequestOptions,
): Promise<ExperiencePage<Trajectory>> {
  const query = {
    experience_uri: uri,
    offset,
    limit: EXPERIENCE_PAGE_SIZE,
    start_date: startDate,
    end_date: endDate,
  };
  const answer = await get(client, ApiPaths.experienceTrajectories, query, options);
  const { items, total, has_more } = recordOrEmpty(answer);
  const trajectories = Array.isArray(items) ? items.map(parseTrajectory) : undefined;
  if (!isCount(total) || !trajectories?.every((item) => item !== undefined))
    throw new Error('Invalid Experience trajectories');
  return { items: trajectories, total, hasMore: has_more === true };
}

const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;

const outcomeOf = (value: unknown) => EXPERIENCE_OUTCOMES.find((outcome) => outcome === value);

const isOutcomeCount = (item: unknown): item is OutcomeCount =>
  isPlainObject(item) && outcomeOf(item.outcome) !== undefined && isCount(item.count);

function parseTrajectory(item: unknown): Trajectory | undefined {
  const { uri, name, created_at, updated_at, outcome, description } = recordOrEmpty(item);
  if (typeof uri !== 'string' || typeof name !== 'string') return undefined;
  return {
    uri,
    name,
    created_at: textOrNothing(created_at),
    updated_at: textOrNothing(updated_at),
    outcome: outcomeOf(outcome),
    description: textOrNothing(description),
  };
}
