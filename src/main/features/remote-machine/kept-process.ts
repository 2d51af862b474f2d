import { spawn } from 'node:child_process';
import type { Readable } from 'node:stream';

/** A program that runs as long as this process wants it, and never longer than this process. */
export interface KeptProcess {
  /** `code` is null after a signal; `startError` says why the program did not start. */
  ended: Promise<{ code: number | null; startError?: string }>;
  /** Its standard output up to now. */
  outputText(): string;
  /** Its standard error up to now. */
  errorText(): string;
  stop(): void;
}

const MAX_TEXT_LENGTH = 32 * 1024;

// Its last words may come after its end, but a helper that keeps the pipe open must not hold us up.
const LAST_WORDS_MS = 200;

/**
 * Runs between us and the program. Its standard input closes when we stop the program and also when
 * we are killed, which a program that never reads its input would not notice.
 */
const KEEPER = `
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

export function startKeptProcess(program: string, args: readonly string[]): KeptProcess {
  const keeper = spawn(
    process.execPath,
    ['-e', KEEPER, '--', program, ...args],
    // Options meant for this process (a debugger, a loader) must not reach the keeper.
    {
      stdio: ['pipe', 'pipe', 'pipe', 'pipe'],
      windowsHide: true,
      env: { ...process.env, NODE_OPTIONS: '' },
    },
  );
  const [input, output, errors, startErrors] = keeper.stdio;
  const outputText = collectText(output);
  const errorText = collectText(errors);
  const startErrorText = collectText(startErrors as Readable);
  input.on('error', () => {});
  return {
    ended: new Promise((resolve) => {
      keeper.on('error', (error) => resolve({ code: null, startError: error.message }));
      keeper.on('exit', (code) => {
        const settle = () => resolve({ code, ...(startErrorText() && { startError: startErrorText() }) });
        keeper.once('close', settle);
        setTimeout(settle, LAST_WORDS_MS).unref();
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
