import { randomUUID } from 'node:crypto';
import { textFor } from '@desktop-kit/services/interface-language';
import type { SystemNotificationService } from '@desktop-kit/services/notification';
import { JsonFile } from '@desktop-kit/system/json-file';
import { recordsIn, textField } from '@shared/untyped-input';
import { InstallationRun, type InstallerRunResult, type RunBash } from './installation-run';

/** An installation whose end the user hasn't been told yet. */
export interface PendingInstallation {
  id: string;
  agentId: string;
  machineId: string;
  /** The server that the agent is being connected to. */
  baseUrl: string;
}

export interface InstallationEnd {
  ok: boolean;
  message: string;
}

/** Describes a finished installer, and does what follows a success. */
export type Conclude<End extends InstallationEnd> = (result: InstallerRunResult) => Promise<End>;

const CANCELLED = '已取消';
/** After this time the caller gets an interim response, and the end comes as a notification. */
const PATIENCE_MS = 10 * 60_000;

/** Runs installers and reports how each one ended, also after a restart of the application. */
export class Installations {
  readonly #pending: JsonFile<PendingInstallation[]>;

  constructor(
    path: string,
    private readonly notifications?: SystemNotificationService,
  ) {
    this.#pending = new JsonFile(path, (raw) => recordsIn(raw).flatMap(readPending));
  }

  /** Returns the installations of an earlier run of the application. */
  list(): Promise<PendingInstallation[]> {
    return this.#pending.read();
  }

  /** Throws if the installer doesn't start, is cancelled, or takes unusually long. */
  async run<End extends InstallationEnd>(
    facts: Omit<PendingInstallation, 'id'>,
    runBash: RunBash,
    script: string,
    conclude: Conclude<End>,
    signal?: AbortSignal,
  ): Promise<End> {
    if (signal?.aborted) throw new Error(CANCELLED);
    const pending = { ...facts, id: randomUUID() };
    await this.#pending.update((all) => [...all, pending]);
    const run = new InstallationRun(pending.id, runBash);
    const ended = this.#untilEnd(run, run.start(script), conclude);

    let isLate = false;
    let stopWaiting!: (reason: string) => void;
    const waitingEnded = new Promise<never>((_, reject) => {
      stopWaiting = (reason) => {
        isLate = true;
        reject(new Error(reason));
      };
    });
    const cancel = () => {
      void run.cancel();
      stopWaiting(CANCELLED);
    };
    const timer = setTimeout(
      () =>
        stopWaiting(
          textFor(
            '安装仍在进行，结束后会通知你',
            'The installation is still running. A notification will tell you when it ends.',
          ),
        ),
      PATIENCE_MS,
    );
    signal?.addEventListener('abort', cancel);
    endOf(ended).then((end) => {
      // A cancelled installer that was already at work may still have succeeded.
      if (isLate && (end.ok || !signal?.aborted)) this.#notify(end);
    });
    try {
      return await Promise.race([ended, waitingEnded]);
    } finally {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
    }
  }

  /** Follows an installation of an earlier run of the application, and reports its end. */
  async resume(
    { id }: PendingInstallation,
    runBash: RunBash,
    conclude: Conclude<InstallationEnd>,
  ): Promise<void> {
    const run = new InstallationRun(id, runBash);
    this.#notify(await endOf(this.#untilEnd(run, run.follow(), conclude)));
  }

  async forget(id: string): Promise<void> {
    await this.#pending.update((all) => all.filter((each) => each.id !== id));
  }

  async #untilEnd<End extends InstallationEnd>(
    run: InstallationRun,
    result: Promise<InstallerRunResult>,
    conclude: Conclude<End>,
  ): Promise<End> {
    let isDone = false;
    try {
      const end = await conclude(await result);
      isDone = end.ok;
      return end;
    } finally {
      await run.finish(isDone);
      await this.forget(run.id);
    }
  }

  #notify({ ok, message }: InstallationEnd): void {
    this.notifications?.show({
      title: ok ? 'Quorindale 插件安装完成' : 'Quorindale 插件安装失败',
      body: message,
    });
  }
}

function endOf(ended: Promise<InstallationEnd>): Promise<InstallationEnd> {
  return ended.catch(({ message }: Error) => ({ ok: false, message }));
}

function readPending(fields: Readonly<Record<string, unknown>>): PendingInstallation[] {
  const [id, agentId, machineId, baseUrl] = ['id', 'agentId', 'machineId', 'baseUrl'].map((name) =>
    textField(fields, name),
  );
  return id && agentId && machineId && baseUrl ? [{ id, agentId, machineId, baseUrl }] : [];
}
