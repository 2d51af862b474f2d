import { setTimeout as wait } from 'node:timers/promises';
import { textFor } from '@desktop-kit/services/interface-language';
import { shellQuote } from '@shared/shell-quote';
import functions from './installation-run.sh?raw';

/** Runs a bash script on the machine of an installation. Never throws. */
export type RunBash = (script: string) => Promise<{ ok: boolean; stdout: string; error?: string }>;

export interface InstallerRunResult {
  exitCode: number;
  /** The end of standard output and error, interleaved in order of arrival. */
  output: string;
}

const FIRST_LOOK_MS = 250;
const MAX_LOOK_INTERVAL_MS = 4000;
/** How long to look for an installation whose machine doesn't respond. */
const MAX_SILENCE_MS = 24 * 3_600_000;

/** One installer, which goes on if we or the connection to its machine end. */
export class InstallationRun {
  #started: Promise<unknown> = Promise.resolve();

  constructor(
    readonly id: string,
    private readonly runBash: RunBash,
  ) {}

  /** Starts the installer and waits for its end. Throws if it didn't start. */
  async start(script: string): Promise<InstallerRunResult> {
    const starting = this.#call('start_installation', script);
    this.#started = starting;
    const { ok, error } = await starting;
    return this.follow(ok ? undefined : error);
  }

  /** Waits for the end of an installer, however often the connection breaks. */
  async follow(startError?: string): Promise<InstallerRunResult> {
    let lastResponseAt = performance.now();
    for (let interval = FIRST_LOOK_MS; ; interval = Math.min(interval * 1.5, MAX_LOOK_INTERVAL_MS)) {
      const look = await this.#call('look_at_installation');
      const [, state, output = ''] = /\n__KX_RUN__=([^\n]*)\n(.*)$/s.exec(look.stdout) ?? [];
      if (state === 'missing')
        throw new Error(startError || textFor('未找到安装记录', 'No record of the installation was found'));
      if (state === 'lost') {
        throw new Error(
          textFor(
            '安装进程意外中止，机器可能重启过，请重新安装',
            'The installer ended unexpectedly. The machine may have restarted. Install again.',
          ),
        );
      }
      if (state && state !== 'running') return { exitCode: Number(state), output };
      if (state) lastResponseAt = performance.now();
      else if (performance.now() - lastResponseAt > MAX_SILENCE_MS) throw new Error(look.error);
      await wait(interval, undefined, { ref: false });
    }
  }

  /** Prevents an installer that is still being downloaded from starting. */
  async cancel(): Promise<void> {
    await this.#started;
    await this.#call('cancel_installation');
  }

  /** Deletes the output. After a failure, also restores the configuration that the installer replaced. */
  async finish(isDone: boolean): Promise<void> {
    await this.#call('finish_installation', isDone ? 'done' : 'failed');
  }

  #call(name: string, ...args: string[]) {
    return this.runBash(`${functions}\n${name} ${[this.id, ...args].map(shellQuote).join(' ')}\n`);
  }
}
