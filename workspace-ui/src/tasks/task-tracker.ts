import { parseHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { type Observable, ValueStore } from '@ui-base/state/value-store';
import type { MonitoringBinding, Span } from '@workspace-ui/monitoring/span';
import { isTerminalTaskStatus, type TaskOrigin, type TaskService, type TaskSnapshot } from './task-model';
import { TaskPollMonitor } from './task-monitoring';
import { type PolledTask, type PollingOptions, TaskPoller } from './task-poller';

/** The tasks of one scope, all polled through the same service. */
export interface TaskSource {
  readonly key: string;
  readonly service: TaskService;
  /** The component under which its polls are reported. */
  readonly monitoring?: MonitoringBinding;
  /** Called when a task has reached its final status, whichever that is. */
  readonly onTaskEnd?: (task: TaskSnapshot) => void;
}

/** The initial fields of a task, supplied by the code that started it. */
export type TrackedTask = Partial<Omit<TaskSnapshot, 'key' | 'origins' | 'queryError'>> & { id: string };

export interface TrackingOptions {
  origin?: TaskOrigin;
  /** Lets several views track one task, which is removed with its last owner. */
  owner?: object;
  /** The span that started the task. */
  parent?: Span;
}

interface Entry extends PolledTask {
  source: TaskSource;
  /** Undefined once the task is tracked without an owner. */
  owners?: Set<object>;
  hasEnded?: boolean;
}

interface Source extends TaskSource {
  identity: readonly unknown[];
  keepers: number;
}

export const taskKey = (source: TaskSource, id: string): string => `${source.key}:${id}`;

/** Tracks server tasks until they finish. Several views may share one tracker. */
export class TaskTracker implements Observable<readonly TaskSnapshot[]> {
  readonly #entries = new Map<string, Entry>();
  readonly #sources: Source[] = [];
  readonly #snapshots = new ValueStore<readonly TaskSnapshot[]>([]);
  readonly #poller: TaskPoller;
  readonly subscribe = this.#snapshots.subscribe;
  readonly getSnapshot = this.#snapshots.getSnapshot;

  constructor({ interval = 3000, concurrency = 4 }: Partial<PollingOptions> = {}) {
    this.#poller = new TaskPoller(this.#entries, () => this.#publish(), { interval, concurrency });
  }

  /** Starts polling. Returns a function that stops it. */
  start(): () => void {
    return this.#poller.start();
  }

  /**
   * Returns the source for an identity, creating it on first use. `identity` is compared element by element.
   */
  source(
    identity: readonly unknown[],
    service: TaskService,
    options: Pick<TaskSource, 'monitoring' | 'onTaskEnd'> = {},
  ): TaskSource {
    const known = this.#sources.find((source) => isSameList(source.identity, identity));
    if (known) return known;
    const source = { ...options, key: `source-${this.#sources.length}`, identity, service, keepers: 0 };
    this.#sources.push(source);
    return source;
  }

  /** Returns a release function. A source's tasks are removed when its last holder releases it. */
  retain(source: TaskSource): () => void {
    const kept = source as Source;
    let isKept = true;
    kept.keepers++;
    return () => {
      if (!isKept) return;
      isKept = false;
      if (--kept.keepers === 0) this.#remove((entry) => entry.source === source);
    };
  }

  /** Tracks a task and returns its key. For an already tracked task, only the owner and origin are added. */
  track(task: TrackedTask, source: TaskSource, options: TrackingOptions = {}): string {
    const key = taskKey(source, task.id);
    const entry = this.#entries.get(key);
    if (entry) this.#share(entry, options);
    else if (task.id.trim()) this.#add(key, task, source, options);
    return key;
  }

  /** Updates a task. A finished task never goes back to running. */
  update(key: string, patch: Partial<Omit<TrackedTask, 'id'>>): void {
    const entry = this.#entries.get(key);
    const isOver = isTerminalTaskStatus(entry?.snapshot.status);
    if (!entry || (isOver && !isTerminalTaskStatus(patch.status))) return;
    const { origins } = entry.snapshot;
    entry.snapshot = { ...entry.snapshot, ...patch, key, origins };
    entry.failures = 0;
    this.#publish();
  }

  /** Stops tracking a task. With `owner`, only if that was its last owner. */
  untrack(key: string, owner?: object): void {
    const entry = this.#entries.get(key);
    const isFree = !owner || (entry?.owners?.delete(owner) && entry.owners.size === 0);
    if (isFree) this.#remove((other) => other === entry);
  }

  /** Polls again immediately, even if polling had been given up. */
  requery(key: string): void {
    const entry = this.#entries.get(key);
    if (!entry) return;
    const { kind, queryError } = entry.snapshot;
    entry.failures = 0;
    entry.due = performance.now();
    // A missing compile task retains its error until the new response arrives.
    entry.snapshot = { ...entry.snapshot, queryError: kind === 'compile' ? queryError : undefined };
    this.#publish();
    this.#poller.schedule();
  }

  #add(key: string, { uri, ...task }: TrackedTask, source: TaskSource, options: TrackingOptions): void {
    const { origin = 'tool', owner, parent } = options;
    this.#entries.set(key, {
      source,
      service: source.service,
      monitor: source.monitoring && new TaskPollMonitor(source.monitoring, parent),
      snapshot: { ...task, key, uri: parseHalvetUri(uri), origins: [origin] },
      owners: owner && new Set([owner]),
      due: performance.now(),
      failures: 0,
    });
    this.#publish();
    this.#poller.schedule();
  }

  #share(entry: Entry, { origin = 'tool', owner }: TrackingOptions): void {
    if (owner) entry.owners?.add(owner);
    else entry.owners = undefined;
    const { origins } = entry.snapshot;
    if (origins.includes(origin)) return;
    entry.snapshot = { ...entry.snapshot, origins: [...origins, origin] };
    this.#publish();
  }

  #remove(isGone: (entry: Entry) => boolean): void {
    const gone = [...this.#entries.values()].filter(isGone);
    if (!gone.length) return;
    for (const entry of gone) {
      this.#entries.delete(entry.snapshot.key);
      entry.request?.abort();
    }
    this.#publish();
    this.#poller.schedule();
  }

  #publish(): void {
    for (const entry of this.#entries.values()) {
      if (entry.hasEnded || !isTerminalTaskStatus(entry.snapshot.status)) continue;
      entry.hasEnded = true;
      entry.source.onTaskEnd?.(entry.snapshot);
    }
    this.#snapshots.set([...this.#entries.values()].map((entry) => entry.snapshot));
  }
}

export const createTaskTracker = (options?: Partial<PollingOptions>): TaskTracker => new TaskTracker(options);

const isSameList = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((value, i) => Object.is(value, b[i]));
