/*
 * Fills the state with a past that the files alone can't supply: ended tasks, compile tasks with
 * earlier runs, watches and uses of experiences. `addStartState` walks the constant tables in
 * order, and its helpers write into the stores that `State` holds. The compile and experience
 * steps look things up in the file tree and leave out what they don't find, so the sample content
 * has to be in the tree beforehand. Times are counted back from now, which keeps the history
 * equally recent at every start.
 */
import { MAIN_USER } from './start-accounts';
import { type CompileConfig, EXAMPLE_SKILLS, type Output, type Trigger } from './state/compile';
import type { State } from './state/state';
import { pastTask, type Task } from './state/tasks';
import type { Watch } from './state/watches';
import { homeOf } from './tree/address';
import { memoryFields } from './tree/server-parts';

const HOUR_MS = 3600_000;
const HOME = homeOf(MAIN_USER);
const HOME_AREAS = ['memories', 'resources', 'skills', 'sessions'];

/** Adds the state that isn't derived from files: past tasks, watches, compile tasks and experience usage. */
export function addStartState(state: State): void {
  for (const { id } of state.accounts.data.users) {
    for (const area of HOME_AREAS) state.tree.makeDirectory(`${homeOf(id)}/${area}`);
  }
  for (const task of PAST_TASKS) addPastTask(state, task);
  addTeamTask(state);
  for (const config of COMPILE_TASKS) addCompileTask(state, config);
  // The helpers append in table order, and the compile runs are 4, 28 and 120 hours old, so the
  // records can be put newest first only after all of them are in.
  state.tasks.records.sort((a, b) => b.task.created_at - a.task.created_at);
  for (const watch of WATCHES) addWatch(state, watch);
  addInjections(state);
}

interface PastTask {
  hoursAgo: number;
  type: string;
  resource: string;
  error?: string;
  meta?: Record<string, unknown>;
}

const PAST_TASKS: PastTask[] = [
  { hoursAgo: 2, type: 'add_resource', resource: 'halvet://resources/payments-api' },
  { hoursAgo: 5, type: 'connector_import', resource: 'halvet://resources/timetable' },
  { hoursAgo: 8, type: 'add_skill', resource: `${HOME}/skills/review-checklist` },
  {
    hoursAgo: 20,
    type: 'add_resource',
    resource: 'https://harbour-bank.example/api/callbacks',
    error: 'The page answered 403: it needs a sign-in',
  },
  { hoursAgo: 30, type: 'admin_reindex', resource: 'halvet://resources/handbook' },
];

function addPastTask({ tasks }: State, { hoursAgo, type, resource, error, meta }: PastTask): Task {
  const uri = resource.startsWith('halvet://') ? resource : undefined;
  // The end lies `hoursAgo` before now: 20 hours gives a time 72,000,000 ms ago.
  const end = { at: Date.now() - hoursAgo * HOUR_MS, error, result: uri ? { uri } : undefined };
  const record = pastTask({ owner: MAIN_USER, type, resource, meta }, end);
  tasks.records.push(record);
  return record.task;
}

const COMPILE_TASKS: CompileConfig[] = [
  {
    compile_name: 'Skerryway wiki',
    from: ['halvet://resources/design-notes', 'halvet://resources/handbook'],
    to: 'halvet://resources/wiki',
    skill: `${EXAMPLE_SKILLS}/llm-wiki/SKILL.md`,
    instruction: '每个主题一页，注明来源。',
    args: null,
    auto_update: true,
    update_schedule: { frequency: 'daily', hour: 9, minute: 0 },
  },
  {
    compile_name: '周报',
    from: [`${HOME}/memories/events`, `${HOME}/resources/notes`],
    to: `${HOME}/compile/weekly-report`,
    skill: `${EXAMPLE_SKILLS}/daily-report/SKILL.md`,
    instruction: null,
    args: null,
    auto_update: false,
    update_schedule: null,
  },
];

const TEAM_TASK: CompileConfig = {
  compile_name: 'team_compile',
  from: [`${HOME}/memories/experiences`],
  to: `${HOME}/compile/team-experience`,
  skill: 'halvet://system/compile/global/team-compile',
  instruction: null,
  args: null,
  auto_update: false,
  update_schedule: null,
};

/** Adds a task that has never run, whose sources the member's `GLOBAL_POLICY.md` limits. */
function addTeamTask(state: State): void {
  // Saves a configuration but no run, so both of its run times are shown as null. Without the
  // skill in the tree, the task is left out.
  if (state.tree.find(TEAM_TASK.skill)) state.compile.save(state.filesOf(MAIN_USER), TEAM_TASK);
}

/** Adds a compile task with three runs: the initial one, a failure, and the latest. */
function addCompileTask(state: State, config: CompileConfig): void {
  const { compile, tree } = state;
  // The outputs below come from the pages in the target, so without a target the whole task is
  // left out, its configuration included.
  if (!tree.find(config.to)) return;
  compile.save(state.filesOf(MAIN_USER), config);

  // Outputs are read from the pages' own version history, so each snapshot id belongs to a commit
  // that exists. Entries without versions are dropped, which is why `versions[0]!` holds below.
  const histories = tree
    .children(config.to)
    .map(({ name }) => ({
      uri: `${config.to}/${name}`,
      versions: tree.history.versions(`${config.to}/${name}`),
    }))
    .filter(({ versions }) => versions.length > 0);
  const created = histories.map(
    ({ uri, versions }): Output => ({
      uri,
      snapshot_id: versions[0]!.commit.id,
      change_type: 'created',
    }),
  );
  // A page with a single version was created and never changed, so it appears in the initial run
  // but not in the latest one.
  const updated = histories
    .filter(({ versions }) => versions.length > 1)
    .map(
      ({ uri, versions }): Output => ({
        uri,
        snapshot_id: versions.at(-1)!.commit.id,
        change_type: 'updated',
      }),
    );
  // A run needs two records that share one task object: the ended task in `tasks.records` and the
  // run in `compile.data.runs`. The run is matched to its saved configuration by owner and
  // `compile_name`.
  const addRun = (hoursAgo: number, trigger: Trigger, outputs: Output[], error?: string) => {
    const meta = { compile_name: config.compile_name };
    const task = addPastTask(state, { hoursAgo, type: 'compile', resource: config.to, error, meta });
    compile.data.runs.push({ owner: MAIN_USER, config, trigger, outputs, emptySources: false, task });
  };
  // The calls go from the newest run to the oldest, because `push` appends and `data.runs` must be
  // newest first. `Compile` takes the first match as the last run and the final match as the first
  // run, so another order would show wrong times.
  addRun(4, config.auto_update ? 'scheduled' : 'manual', updated);
  addRun(28, 'manual', [], 'A source could not be read');
  addRun(120, 'initial', created);
}

/**
 * Each entry must have `path`, `to_uri` and `watch_interval`, because `addWatch` asserts them with
 * `!` and the `Partial` type doesn't enforce them.
 */
const WATCHES: Partial<Watch>[] = [
  {
    path: 'https://git.skerryway.example/payments-api.git',
    to_uri: 'halvet://resources/payments-api',
    source_type: 'git',
    platform: 'gitea',
    resource_name: 'payments-api',
    watch_interval: 60,
    last_status: 'completed',
  },
  {
    path: 'https://rook-island-ferries.example/timetable',
    to_uri: 'halvet://resources/timetable',
    source_type: 'url',
    source_name: '鸦岛航线时刻表',
    watch_interval: 1440,
    last_status: 'failed',
    last_error: 'The page did not answer in time',
  },
  {
    path: 'pylo://skerryway-recordings/reviews',
    to_uri: 'halvet://resources/recordings',
    source_type: 'pylo',
    is_active: false,
    watch_interval: 720,
  },
];

function addWatch({ watches }: State, given: Partial<Watch>): void {
  const watch = watches.add(MAIN_USER, given.path!, given.to_uri!, given.watch_interval!);
  // `given` comes last, so its fields win over those that `add` set and over the creation time,
  // which is 400 hours (almost 17 days) ago.
  Object.assign(watch, { created_at: new Date(Date.now() - 400 * HOUR_MS).toISOString() }, given);
}

/** Records past uses of each experience, cycling through the sample trajectories. */
function addInjections({ tree }: State): void {
  const trajectories = `${HOME}/memories/trajectories`;
  const experiences = `${HOME}/memories/experiences`;
  if (!tree.find(trajectories) || !tree.find(experiences)) return;
  // The description is the first line of the trajectory without its heading mark.
  const tasks = tree.children(trajectories).map(({ name }) => {
    const uri = `${trajectories}/${name}`;
    const outcome = String(memoryFields(tree.text(uri)).outcome ?? 'unknown');
    return { uri, outcome, description: tree.text(uri).split('\n')[0]!.replace(/^# /, '') };
  });
  for (const [index, { name, notes }] of tree.children(experiences).entries()) {
    if (name.startsWith('.')) continue;
    // Later experiences get fewer uses: 27 at index 0, 22 at index 1, and 2 at index 5. From index
    // 6 the length is negative, which `Array.from` treats as 0. Names with a leading dot are
    // skipped but still take up an index. Adding `index` to `count` makes each experience begin at
    // another trajectory: at index 1, the first use takes the second trajectory (if there are
    // several) and lies 1 hour back, the next use 18 hours.
    notes.injections = Array.from({ length: 27 - index * 5 }, (_, count) => ({
      ...tasks[(count + index) % tasks.length]!,
      at: new Date(Date.now() - (count * 17 + index) * HOUR_MS).toISOString(),
    }));
    notes.recallCount = notes.injections.length * 3;
  }
}
