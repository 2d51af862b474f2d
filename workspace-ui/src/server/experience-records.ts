export const EXPERIENCE_PAGE_SIZE = 20;

/** In display order. */
export const EXPERIENCE_OUTCOMES = ['success', 'partial', 'unfinished', 'failure', 'unknown'] as const;

type ExperienceOutcome = (typeof EXPERIENCE_OUTCOMES)[number];

export interface ExperienceRow {
  uri: string;
  name?: string;
  modTime?: string;
  isUpdated?: boolean;
  injectionCount?: number;
  recallCount?: number;
}

export interface OutcomeCount {
  outcome: ExperienceOutcome;
  count: number;
}

export interface ExperienceEffect {
  injectionCount?: number;
  recallCount?: number;
  /** A fraction from 0 to 1. */
  injectionRate?: number;
}

export interface Trajectory {
  uri: string;
  name: string;
  created_at?: string;
  updated_at?: string;
  outcome?: ExperienceOutcome;
  description?: string;
}

/** Identifies one use: a trajectory may be listed once for each time. */
export const trajectoryKey = ({ uri, created_at, updated_at }: Trajectory): string =>
  JSON.stringify([uri, created_at ?? updated_at]);

export interface SourceGroup {
  id: string;
  updatedAt?: string;
  trajectories: Trajectory[];
}

export interface TestMaterial {
  id: string;
  uri?: string;
  taskQuery?: string;
  content: string;
}

export interface TrajectoryMessage {
  role: string;
  content: string;
  createdAt?: string;
  tools?: { id: string; name: string; status: string; input?: unknown; output?: string }[];
}

export interface TrajectoryMessages {
  archiveUri?: string;
  items: TrajectoryMessage[];
}

export interface ExperiencePage<Item> {
  items: Item[];
  total?: number;
  hasMore?: boolean;
}

interface Subject {
  uri: string;
  signal?: AbortSignal;
}

interface Paged {
  offset: number;
  limit: number;
}

interface Dated {
  startDate?: string;
  endDate?: string;
}

/** A host's own source for the dashboard. `effect`, `tests` and `trajectoryMessages` have no built-in one. */
export interface ExperienceDataSource {
  /** Returning nothing falls back to the file listing. */
  list?(request: Subject & Paged): Promise<ExperiencePage<ExperienceRow> | undefined>;
  outcomes?(request: Subject & Dated): Promise<OutcomeCount[]>;
  effect?(request: Subject & Dated): Promise<ExperienceEffect>;
  trajectories?(request: Subject & Paged & Dated): Promise<ExperiencePage<Trajectory>>;
  sources?(request: Subject): Promise<Trajectory[]>;
  /** Takes precedence over `sources`. */
  sourceGroups?(request: Subject): Promise<SourceGroup[]>;
  tests?(request: Subject & Paged): Promise<ExperiencePage<TestMaterial>>;
  trajectoryMessages?(request: Subject): Promise<TrajectoryMessages>;
}
