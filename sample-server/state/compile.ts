/*
 * Keeps saved compile configurations and simulates their runs on the file tree. `run` lists a
 * record at once, whether called directly or by `runDue`, and the task's work fills in the outputs
 * when it is carried out. Configurations and runs belong to an owner and are linked only by
 * `compile_name`. The commit message tells generated pages from those of users, so a run replaces
 * or deletes a page only if its latest commit carries that message.
 */
import { isText } from '../http/content-type';
import { invalid, missing } from '../http/refusal';
import { childOf, isWithin, nameOf } from '../tree/address';
import type { Commit } from '../tree/history';
import { isDirectory } from '../tree/tree';
import { type UserFiles, writeSummaries } from '../tree/user-files';
import { nextSlot, type Schedule } from './schedule';
import type { Task, Tasks } from './tasks';

export interface CompileConfig {
  compile_name: string;
  from: string[];
  to: string;
  skill: string;
  instruction: string | null;
  args: Record<string, unknown> | null;
  auto_update: boolean;
  update_schedule: Schedule | null;
}
export type Trigger = 'initial' | 'manual' | 'scheduled' | 'restore';

/**
 * Slots are ISO date strings. `next_triggered_slot` is null for a task without automatic updates,
 * and `runDue` passes over it.
 */
interface SavedConfig extends CompileConfig {
  owner: string;
  last_triggered_slot: string | null;
  next_triggered_slot: string | null;
}
export interface Output {
  uri: string;
  snapshot_id: string;
  change_type: 'created' | 'updated' | 'deleted';
}
/**
 * `outputs` and `emptySources` keep their initial values until the work is done, so an empty list
 * alone doesn't mean that a run changed nothing.
 */
export interface RunRecord {
  owner: string;
  task: Task;
  config: CompileConfig;
  key?: string;
  trigger: Trigger;
  outputs: Output[];
  emptySources: boolean;
}
export interface CompileData {
  configs: SavedConfig[];
  /** Newest first. */
  runs: RunRecord[];
}

export const EXAMPLE_SKILLS = 'halvet://system/compile/example-skills';
const COMPILE_TARGET_TAG = 'compile_target=true';
/**
 * The task's name follows this in the commit message. Pages made under another name or prefix
 * count as users' own, so later runs neither update nor delete them.
 */
const MESSAGE = 'compile ';

/** Saved compile tasks and their runs. A run is simulated: it writes one page per source. */
export class Compile {
  constructor(
    readonly tasks: Tasks,
    readonly data: CompileData = { configs: [], runs: [] },
  ) {}

  configs(owner: string) {
    return this.data.configs.filter((config) => config.owner === owner).map((config) => this.#shown(config));
  }

  config(owner: string, by: { name?: string; to?: string }) {
    return this.#shown(this.#saved(owner, by));
  }

  /** Replaces the configuration of that name, or adds it. */
  save(files: UserFiles, sent: CompileConfig) {
    const { compile_name, update_schedule, auto_update } = sent;
    if (!compile_name || !sent.to || !sent.skill || sent.from.length === 0) {
      throw invalid('A compile task needs a name, sources, a target and a skill');
    }
    // The located addresses are what gets stored, so a later lookup by `to` must pass the located
    // form as well.
    const config = {
      ...sent,
      from: sent.from.map((uri) => files.locate(uri)),
      to: files.locate(sent.to),
      skill: files.locate(sent.skill),
    };
    const held = this.data.configs.find(
      (each) => each.owner === files.user && each.compile_name === compile_name,
    );
    // Replacing a configuration keeps its last slot but counts the next one from now.
    const saved: SavedConfig = {
      ...config,
      owner: files.user,
      last_triggered_slot: held?.last_triggered_slot ?? null,
      next_triggered_slot:
        auto_update && update_schedule ? nextSlot(update_schedule, Date.now()).toISOString() : null,
    };
    // Comes before the list changes, so if the target can't be marked, the earlier configuration
    // stays in place.
    markTarget(files, config.to);
    this.data.configs = [saved, ...this.data.configs.filter((each) => each !== held)];
    return this.#shown(saved);
  }

  /** Starts a run, or finds the one that the same key started. */
  run(files: UserFiles, config: CompileConfig, trigger?: Trigger, key?: string): Task {
    const owner = files.user;
    const { compile_name } = config;
    // Keys are compared across all compile tasks of the owner. Without a key, every call starts a
    // new run.
    const same = key && this.data.runs.find((run) => run.owner === owner && run.key === key);
    if (same) return same.task;
    const to = files.locate(config.to);
    const run: RunRecord = {
      owner,
      config,
      key,
      trigger: trigger ?? (this.runs(owner, compile_name).length > 0 ? 'manual' : 'initial'),
      outputs: [],
      emptySources: false,
      task: this.tasks.start({
        owner,
        type: 'compile',
        resource: to,
        meta: { compile_name },
        // `run` is initialised only after `start` has returned, so `start` must not call the work
        // synchronously: the reference to `run` would throw.
        work: () => {
          Object.assign(run, compileSources(files, config, to));
          return { to };
        },
      }),
    };
    // Added at the front, because `#shown` takes the first match as the last run.
    this.data.runs.unshift(run);
    return run.task;
  }

  runs(owner: string, name: string): RunRecord[] {
    return this.data.runs.filter((run) => run.owner === owner && run.config.compile_name === name);
  }

  /**
   * The next slot is counted from `now` and not from the missed slot, so a daily task that was due
   * three times during a pause runs once.
   */
  runDue(filesOf: (user: string) => UserFiles, now = Date.now()): void {
    for (const config of this.data.configs) {
      const { next_triggered_slot: slot, update_schedule, owner } = config;
      if (!slot || !update_schedule || Date.parse(slot) > now) continue;
      // The slots move on before the run starts. Otherwise, a run that fails to start would stay
      // due and be tried again at every check.
      config.last_triggered_slot = slot;
      config.next_triggered_slot = nextSlot(update_schedule, now).toISOString();
      this.run(filesOf(owner), config, 'scheduled');
    }
  }

  /**
   * A name takes precedence over `to` if both are given, and an empty name counts as none.
   */
  #saved(owner: string, { name, to }: { name?: string; to?: string }): SavedConfig {
    const found = this.data.configs.find(
      (config) => config.owner === owner && (name ? config.compile_name === name : config.to === to),
    );
    if (!found) throw missing(`Compile task ${name ?? to}`);
    return found;
  }

  #shown({ owner, ...config }: SavedConfig) {
    const runs = this.runs(owner, config.compile_name);
    const seconds = (run?: RunRecord) => (run ? Math.floor(run.task.created_at) : null);
    return {
      ...config,
      task_first_create_time: seconds(runs.at(-1)),
      last_run_time: seconds(runs[0]),
      owner_user_id: owner,
      executor_user_id: owner,
      updated_by: owner,
    };
  }
}

function markTarget(files: UserFiles, to: string): void {
  // The tag list is changed in place. Saving and every run come through here, so the check keeps
  // the tag from piling up.
  const { tags } = files.tree.node(files.target(to, true));
  if (!tags.includes(COMPILE_TARGET_TAG)) tags.push(COMPILE_TARGET_TAG);
}

function compileSources(
  files: UserFiles,
  { from, compile_name }: CompileConfig,
  to: string,
): Pick<RunRecord, 'outputs' | 'emptySources'> {
  markTarget(files, to);
  const { tree } = files;
  // Files within the target are left out. Otherwise, a task whose sources contain its target would
  // compile its own pages.
  const sources = from
    .flatMap((uri) => [...files.readable(files.locate(uri))])
    .filter(({ address, node }) => !isDirectory(node) && isText(node.name) && !isWithin(address, to));
  // Keyed by page address, so sources that differ only in their extension share a page: `notes.md`
  // and `notes.txt` both give `notes.md`, and the later one wins.
  const pages = new Map(
    sources.map(({ address, node }) => [
      childOf(to, `${node.name.replace(/\.\w+$/, '')}.md`),
      `# ${node.name}\n\n${files.abstract(address)}\n\nSource: [${node.name}](${address})\n`,
    ]),
  );
  const outputs: Output[] = [];
  // `act` has to run first, because the snapshot id is that of the commit it makes, for a deletion
  // too.
  const change = (uri: string, change_type: Output['change_type'], act: () => void) => {
    act();
    outputs.push({ uri, change_type, snapshot_id: tree.history.latest(uri)!.commit.id });
  };
  const message = MESSAGE + compile_name;
  const byCompile = (commit?: Commit) => commit?.message === message;

  for (const [uri, page] of pages) {
    const stands = tree.find(uri);
    // Don't overwrite pages that users wrote or edited.
    if (stands && (!byCompile(tree.history.latest(uri)?.commit) || tree.text(uri) === page)) continue;
    change(uri, stands ? 'updated' : 'created', () => files.write(uri, page, message));
  }
  // Removes generated pages whose source is gone. A page that a user edited last stays.
  for (const uri of files.children(to)) {
    if (pages.has(uri) || !byCompile(tree.history.latest(uri)?.commit)) continue;
    change(uri, 'deleted', () => files.remove(uri));
  }
  // An existing abstract is kept, so the page count in it is that of the run that wrote it.
  if (!files.abstract(to)) {
    writeSummaries(tree, to, `${compile_name}: ${pages.size} pages`, overview(to, [...pages.keys()]));
  }
  return { outputs, emptySources: sources.length === 0 };
}

function overview(to: string, pages: string[]): string {
  return `# ${nameOf(to)}\n\n${pages.map((page) => `- [${nameOf(page)}](${page})\n`).join('')}`;
}
