import { type ChildProcess, spawn } from 'node:child_process';
import type { Socket } from 'node:net';

export interface ClipboardAdapter {
  writeText(text: string): void | Promise<void>;
}

interface ClipboardProgram {
  command: string;
  args: string[];
  env?: NodeJS.ProcessEnv;
}

const TIMEOUT_MS = 5000;

/** Writes to the system clipboard through the platform's command-line tool. */
export class NativeClipboard implements ClipboardAdapter {
  #server?: ChildProcess;

  constructor(private readonly platform: NodeJS.Platform = process.platform) {}

  /** Throws if no clipboard tool accepts the text. */
  async writeText(text: string): Promise<void> {
    for (const program of clipboardPrograms(this.platform)) {
      if (await this.#give(program, text)) return;
    }
    throw new Error('no program takes the text');
  }

  /** Ends the background process that the Linux tools leave running to serve pastes. */
  release(): void {
    if (this.#server) endGroup(this.#server);
  }

  #give({ command, args, env }: ClipboardProgram, text: string): Promise<boolean> {
    return new Promise((resolve) => {
      const child = spawn(command, args, {
        env,
        detached: true,
        stdio: ['pipe', 'ignore', 'ignore', 'pipe'],
      });
      const timer = setTimeout(() => endGroup(child), TIMEOUT_MS);
      const settle = (taken: boolean) => {
        clearTimeout(timer);
        resolve(taken);
      };
      child.once('error', () => settle(false));
      // The background process inherits this pipe, so it closes when that process exits.
      const life = child.stdio[3] as Socket;
      life.resume().unref();
      child.once('exit', (code) => {
        if (code === 0 && !life.destroyed) this.#server = child;
        settle(code === 0);
      });
      life.once('close', () => {
        if (this.#server === child) this.#server = undefined;
      });
      child.stdin!.on('error', () => {});
      child.stdin!.end(text);
    });
  }
}

function clipboardPrograms(platform: NodeJS.Platform): ClipboardProgram[] {
  if (platform === 'darwin') {
    // An application started from the Finder has no locale, and pbcopy would not read the text as UTF-8.
    return [{ command: 'pbcopy', args: [], env: { ...process.env, LC_CTYPE: 'UTF-8' } }];
  }
  // Windows' clip.exe copies the byte order mark too, and without one it guesses the encoding. The page then
  // writes the text itself.
  if (platform === 'win32') return [];
  return [
    ...(process.env.WAYLAND_DISPLAY ? [{ command: 'wl-copy', args: ['--type', 'text/plain'] }] : []),
    ...(process.env.DISPLAY ? [{ command: 'xclip', args: ['-selection', 'clipboard', '-in'] }] : []),
  ];
}

/** Kills a program together with its background process. */
function endGroup(program: ChildProcess): void {
  try {
    process.kill(-program.pid!);
  } catch {
    program.kill();
  }
}
