import { join } from 'node:path';
import { Logger, type LoggerService, type LogLevel } from '@nestjs/common';
import type { DesktopPlugin } from '../config';
import { DesktopRuntimeEnvironment } from '../services/runtime-environment';
import { type LogFileLimits, LogFiles } from './log-files';
import { logTextWriter } from './log-text';

/** An additional log that receives entries at or above a level. */
export interface LogTransport {
  name: string;
  level: LogLevel;
}

export interface FileLogConfig extends LogFileLimits {
  /** Values under keys that contain one of these words are never written. */
  redactKeys: string[];
  transports: LogTransport[];
}

const LEVELS: readonly LogLevel[] = ['verbose', 'debug', 'log', 'warn', 'error', 'fatal'];
// This logger lists every module at each start.
const NOISY_LOGGER = 'InstanceLoader';
// One huge entry must not push everything else out of the log.
const MAX_ENTRY_LENGTH = 64 * 1024;

/** Writes all log output to the `logs` folder in the application's data. */
export function fileLog(config: FileLogConfig): DesktopPlugin {
  return {
    name: 'file-log',
    module: {
      module: FileLogModule,
      providers: [
        {
          provide: FileLogger,
          inject: [DesktopRuntimeEnvironment],
          useFactory: ({ userDataPath }: DesktopRuntimeEnvironment) => {
            const logger = new FileLogger(join(userDataPath, 'logs'), config);
            Logger.overrideLogger(logger);
            return logger;
          },
        },
      ],
    },
  };
}

class FileLogModule {}

export class FileLogger implements LoggerService {
  #textOf: (value: unknown) => string;
  #logs: { files: LogFiles; from: number }[];

  constructor(folder: string, config: FileLogConfig) {
    this.#textOf = logTextWriter(config.redactKeys);
    const own: LogTransport = { name: 'desktop', level: 'verbose' };
    this.#logs = [own, ...config.transports].map(({ name, level }) => ({
      files: new LogFiles(folder, name, config),
      from: LEVELS.indexOf(level),
    }));
  }

  verbose = (message: unknown, ...details: unknown[]) => this.#write('verbose', message, details);
  debug = (message: unknown, ...details: unknown[]) => this.#write('debug', message, details);
  log = (message: unknown, ...details: unknown[]) => this.#write('log', message, details);
  warn = (message: unknown, ...details: unknown[]) => this.#write('warn', message, details);
  error = (message: unknown, ...details: unknown[]) => this.#write('error', message, details);
  fatal = (message: unknown, ...details: unknown[]) => this.#write('fatal', message, details);

  /** The framework appends the logger's name to the arguments, preceded by the stack for an error. */
  #write(level: LogLevel, message: unknown, details: unknown[]): void {
    const last = details.at(-1);
    if (level === 'log' && last === NOISY_LOGGER) return;
    const named = typeof last === 'string' && !last.includes('\n');
    const values = [message, ...(named ? details.slice(0, -1) : details)].filter(
      (value) => value !== undefined,
    );
    const text = values.map(this.#textOf).join(' ').slice(0, MAX_ENTRY_LENGTH);
    const entry = `${new Date().toISOString()} ${level.toUpperCase()} [${named ? last : 'main'}] ${text}\n`;
    for (const { files, from } of this.#logs) {
      if (LEVELS.indexOf(level) >= from) files.append(entry);
    }
  }
}
