import { spawn } from 'node:child_process';
import type { Readable } from 'node:stream';

/** A child process that runs until it is stopped, and never outlives this process. */
export interface SupervisedProcess {
  /** `code` is null after a signal; `startError` says why the program did not start. */
  ended: Promise<{ code: number | null; startError?: string }>;
  /** Returns the standard output so far. */
  outputText(): string;
  /** Returns the standard error so far. */
  errorText(): string;
  stop(): void;
}

const MAX_TEXT_LENGTH = 32 * 1024;

// Output may arrive after exit, but a child process that holds the pipe open must not block us.
const FINAL_OUTPUT_MS = 200;

/**
 * A supervisor script that runs the program. Its standard input closes when we stop the program or are
 * killed, which a program that never reads its input would not notice.
 */
const SUPERVISOR = `
const { spawn } = require('node:child_process');
const { writeSync } = require('node:fs');
const [program, ...args] = process.argv.slice(1);
const child = spawn(program, args, { stdio: ['ignore', 'inherit', 'inherit'], windowsHide: true });
const stop = () => {
  child.kill('SIGTERM');
  setTimeout(() => child.kill('SIGKILL'), 1500);
};
child.on('error', (error) => {
  writeSync(3, error.message);
  process.exit(1);
});
child.on('exit', (code, signal) => {
  if (code !== null) process.exit(code);
  process.removeAllListeners(signal);
  process.kill(process.pid, signal);
});
process.stdin.on('end', stop).on('error', stop).resume();
for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP']) process.on(signal, stop);
`;

export function startSupervisedProcess(program: string, args: readonly string[]): SupervisedProcess {
  const supervisor = spawn(
    process.execPath,
    ['-e', SUPERVISOR, '--', program, ...args],
    // Options meant for this process (a debugger, a loader) must not reach the supervisor.
    {
      stdio: ['pipe', 'pipe', 'pipe', 'pipe'],
      windowsHide: true,
      env: { ...process.env, NODE_OPTIONS: '' },
    },
  );
  const [input, output, errors, startErrors] = supervisor.stdio;
  const outputText = collectText(output);
  const errorText = collectText(errors);
  const startErrorText = collectText(startErrors as Readable);
  input.on('error', () => {});
  return {
    ended: new Promise((resolve) => {
      supervisor.on('error', (error) => resolve({ code: null, startError: error.message }));
      supervisor.on('exit', (code) => {
        const settle = () => resolve({ code, ...(startErrorText() && { startError: startErrorText() }) });
        supervisor.once('close', settle);
        setTimeout(settle, FINAL_OUTPUT_MS).unref();
      });
    }),
    outputText,
    errorText,
    stop: () => input.end(),
  };
}

function collectText(stream: Readable): () => string {
  let text = '';
  stream.setEncoding('utf8').on('data', (piece: string) => {
    if (text.length < MAX_TEXT_LENGTH) text += piece;
  });
  return () => text.trim();
}
