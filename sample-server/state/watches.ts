import { randomUUID } from 'node:crypto';
import { missing } from '../http/refusal';
import type { UserFiles } from '../tree/user-files';
import { startImport } from './imports';
import type { Task, Tasks } from './tasks';

/** A recurring import. */
export interface Watch {
  task_id: string;
  path: string;
  to_uri: string;
  source_type: string;
  platform?: string;
  resource_name?: string;
  source_name?: string;
  is_active: boolean;
  /** Minutes. */
  watch_interval: number;
  created_at: string;
  last_execution_time?: string;
  last_status?: string;
  last_error?: string;
}
export interface WatchRecord {
  owner: string;
  watch: Watch;
}

const GIT_PLATFORMS = ['github', 'gitlab', 'gitee', 'bitbucket', 'codeberg', 'gitcode', 'gitea'];

export class Watches {
  constructor(
    readonly tasks: Tasks,
    readonly records: WatchRecord[] = [],
  ) {}

  of(owner: string): Watch[] {
    return this.records.filter((record) => record.owner === owner).map(({ watch }) => watch);
  }

  /** Adds a watch whose first import has just run. */
  add(owner: string, path: string, to_uri: string, watch_interval: number, source_name?: string): Watch {
    const git = /^git@|\.git(?:$|[?#])/.test(path);
    const watch: Watch = {
      task_id: randomUUID(),
      path,
      to_uri,
      source_type: path.startsWith('pylo://') ? 'pylo' : git ? 'git' : 'url',
      platform: git ? GIT_PLATFORMS.find((platform) => path.includes(platform)) : undefined,
      source_name,
      is_active: true,
      watch_interval,
      created_at: new Date().toISOString(),
      last_execution_time: new Date().toISOString(),
      last_status: 'completed',
    };
    this.records.unshift({ owner, watch });
    return watch;
  }

  change(id: string, owner: string, changes: Partial<Pick<Watch, 'is_active' | 'watch_interval'>>): Watch {
    return Object.assign(this.#record(id, owner).watch, changes);
  }

  remove(id: string, owner: string): void {
    this.records.splice(this.records.indexOf(this.#record(id, owner)), 1);
  }

  trigger(id: string, files: UserFiles): Task {
    const { watch } = this.#record(id, files.user);
    const { path, to_uri } = watch;
    const { task } = startImport(this.tasks, files, { path }, { to: to_uri }, { type: 'connector_import' });
    Object.assign(watch, { last_execution_time: new Date().toISOString(), last_status: 'running' });
    this.tasks.finished(task).then(({ status, error }) => {
      Object.assign(watch, { last_status: status, last_error: error ?? undefined });
    });
    return task;
  }

  runDue(filesOf: (user: string) => UserFiles, now = Date.now()): void {
    for (const { owner, watch } of this.records) {
      const last = Date.parse(watch.last_execution_time ?? watch.created_at);
      const due = last + watch.watch_interval * 60_000;
      if (!watch.is_active || watch.watch_interval <= 0 || due > now) continue;
      try {
        this.trigger(watch.task_id, filesOf(owner));
      } catch (error) {
        // The target may have been deleted since. Record the failure, as no request is waiting for it.
        const last_execution_time = new Date(now).toISOString();
        Object.assign(watch, { last_execution_time, last_status: 'failed', last_error: String(error) });
      }
    }
  }

  #record(id: string, owner: string): WatchRecord {
    const record = this.records.find(({ watch }) => watch.task_id === id);
    if (record?.owner !== owner) throw missing(`Watch ${id}`);
    return record;
  }
}
