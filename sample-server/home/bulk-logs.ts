import { createWriteStream } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { uuidOf } from '../content/conversations/conversation';
import { hoursBefore } from '../content/relative-dates';
import type { AgentTraces, Scene } from './agent-traces';
import type { HomeFile } from './home-file';
import type { Session, SessionTurn } from './session';

export interface BulkSize {
  logs: number;
  /** The total size of all logs. */
  bytes: number;
  /** The size of the largest log. */
  largest: number;
}

/** The size at which the client must still be fast. */
export const BENCHMARK: BulkSize = { logs: 5_000, bytes: 1_000_000_000, largest: 300_000_000 };

/** An agent that can write logs, with the content to fill them. */
export interface LogWriter {
  agent: AgentTraces;
  scene: Scene;
}

// Log sizes as multiples of the average. Most sessions are short and a few are very long.
const SHAPE = [0.15, 0.15, 0.6, 0.15, 0.15, 0.6, 1.8, 0.15, 5, 1.25];
const HOURS_BETWEEN = 0.8;
const MINUTE_MS = 60_000;
const TEMPLATE_ID = uuidOf('template');

/**
 * Yields every log but the largest. Each text is generated once per agent and size, and reused with new ids.
 */
export function* bulkLogs(writers: LogWriter[], { logs, bytes, largest }: BulkSize): Generator<HomeFile> {
  const average = (bytes - largest) / (logs - 1);
  const texts = new Map<string, string>();
  for (let index = 0; index < logs - 1; index++) {
    const writer = writers[index % writers.length]!;
    const part = SHAPE[Math.floor(index / writers.length) % SHAPE.length]!;
    const key = `${writer.agent.id} ${part}`;
    const text = texts.get(key) ?? textOfSize(writer, part * average);
    texts.set(key, text);

    const id = uuidOf(`bulk ${index}`);
    const { path, changedAt } = write(writer, 1, 24 + index * HOURS_BETWEEN, id);
    yield { path, changedAt, content: text.replaceAll(TEMPLATE_ID, id) };
  }
}

/** Streams a log that is too large for one string: the same turns repeated, then one last prompt. */
export async function writeLargestLog(writer: LogWriter, bytes: number): Promise<void> {
  const last = write(writer, 1, 20);
  const repeated = Buffer.from(textOfSize(writer, 4_000_000));
  const pieces = function* () {
    for (let written = 0; written < bytes; written += repeated.length) yield repeated;
    yield last.content;
  };
  const path = join(writer.scene.home, last.path);
  await mkdir(dirname(path), { recursive: true });
  await pipeline(Readable.from(pieces()), createWriteStream(path));
}

function textOfSize(writer: LogWriter, bytes: number): string {
  let turns = 1;
  let text = String(write(writer, turns).content);
  while (Buffer.byteLength(text) < 0.9 * bytes) {
    // Some agents repeat all earlier turns in each new one, so their logs grow quadratically.
    turns = Math.ceil(turns * Math.sqrt(bytes / Buffer.byteLength(text)));
    text = String(write(writer, turns).content);
  }
  return text;
}

function write({ agent, scene }: LogWriter, count: number, hoursAgo = 48, id = TEMPLATE_ID): HomeFile {
  const startedAt = hoursBefore(scene.now, hoursAgo);
  const at = (minutes: number) => new Date(startedAt.getTime() + minutes * MINUTE_MS);
  const output = scene.profile.text.repeat(8);
  const turns = Array.from(
    { length: count },
    (_, index): SessionTurn => ({
      prompt: `检查第 ${index + 1} 批回调，列出超时的`,
      reply: `Batch ${index + 1}: three charges timed out and were confirmed by a later callback.`,
      asked: at(index),
      answered: at(index + 0.5),
      recalled: index % 10 === 0 ? [scene.profile] : [],
      tools: [{ does: 'run', what: `check-callbacks --batch ${index + 1}`, output }],
    }),
  );
  const session: Session = {
    agent: agent.id,
    id,
    title: 'Callbacks in batches',
    cwd: `${scene.home}/work/payments-api`,
    turns,
    startedAt,
    endedAt: at(count),
    state: 'local',
    serverId: '',
  };
  return agent.log!(session, scene);
}
