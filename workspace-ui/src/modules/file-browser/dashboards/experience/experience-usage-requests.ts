import { isPlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { EXPERIENCE_PAGE_SIZE } from '@workspace-ui/components/experience-dashboard/experience-dashboard-props';
import {
  EXPERIENCE_OUTCOMES,
  type ExperiencePage,
  type OutcomeCount,
  type Trajectory,
} from '@workspace-ui/components/experience-dashboard/experience-records';
import type { DateWindow } from '@workspace-ui/server/experiences';

export async function fetchExperienceOutcomes(
  client: KxClient,
  uri: string,
  { startDate, endDate }: DateWindow,
  options: RequestOptions,
): Promise<OutcomeCount[]> {
  const query = { experience_uri: uri, start_date: startDate, end_date: endDate };
  const answer = await client.request({ method: 'GET', path: ApiPaths.experienceOutcomes, query, options });
  const { outcome_distribution: counts } = recordOrEmpty(answer);
  if (!Array.isArray(counts) || !counts.every(isOutcomeCount)) throw new Error('Invalid Experience outcomes');
  return counts;
}

export async function fetchExperienceTrajectories(
  client: KxClient,
  uri: string,
  { offset, startDate, endDate }: DateWindow & { offset: number },
  options: RequestOptions,
): Promise<ExperiencePage<Trajectory>> {
  const query = {
    experience_uri: uri,
    offset,
    limit: EXPERIENCE_PAGE_SIZE,
    start_date: startDate,
    end_date: endDate,
  };
  const answer = await client.request({
    method: 'GET',
    path: ApiPaths.experienceTrajectories,
    query,
    options,
  });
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
