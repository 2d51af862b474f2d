import { type SpawnOptions, spawn } from 'node:child_process';

/** A system program with its arguments. Values are never interpolated into a script's text. */
export interface SystemProgram {
  command: string;
  args: string[];
  input?: string;
  env?: NodeJS.ProcessEnv;
}

/** The script reads its values as `item 1 of argv` and so on. */
export function appleScript(script: string, ...values: string[]): SystemProgram {
  return { command: 'osascript', args: ['-', ...values], input: script };
}

/** The script reads its values from the environment. */
export function powerShell(script: string, values: Record<string, string>): SystemProgram {
  return {
    command: 'powershell.exe',
    args: ['-NoProfile', '-NonInteractive', '-Command', script],
    env: { ...process.env, ...values },
  };
}

/** Builds a call on the Linux desktop's message bus. */
export function sessionBusCall(
  destination: string,
  path: string,
  method: string,
  ...values: string[]
): SystemProgram {
  return {
    command: 'gdbus',
    args: [
      ...['call', '--session', '--timeout', '5', '--dest', destination, '--object-path', path],
      ...['--method', method, '--', ...values],
    ],
    // Without an address the client starts a bus of its own and leaves it behind.
    env: { DBUS_SESSION_BUS_ADDRESS: `unix:path=${process.env.XDG_RUNTIME_DIR}/bus`, ...process.env },
  };
}

// An opener may run as long as the browser it started, but fails quickly if it fails at all.
const REFUSAL_MS = 3000;

/** Starts a program that may outlive us. Throws if it can't be started or fails right away. */
export function handOver(command: string, args: string[], options: SpawnOptions = {}): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, { ...options, detached: true, stdio: 'ignore' });
    const timer = setTimeout(() => end(0), REFUSAL_MS);
    const end = (code: number | null) => {
      clearTimeout(timer);
      child.unref();
      if (code === 0) resolve();
      else reject(new Error(`${command} ended with ${code}`));
    };
    child.once('exit', end);
    child.once('error', (error) => {
      clearTimeout(timer);
      reject(error);
    });
  });
}
