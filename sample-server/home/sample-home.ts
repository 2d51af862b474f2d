import { resolve } from 'node:path';
import { sampleContent } from '../content/seed';
import type { AgentTraces, Scene } from './agent-traces';
import { AGENTS } from './agents';
import { type BulkSize, bulkLogs, writeLargestLog } from './bulk-logs';
import { jsonFile } from './home-file';
import { memoryReader, sessionsOf } from './session';
import { writeFiles } from './write-files';

export interface SampleHomeOptions {
  /** Ids from `AGENTS`. Defaults to all of them. */
  agents?: string[];
  now?: Date;
  /** The server that the product's own tools are configured for. If omitted, they have no configuration. */
  connection?: { url: string; apiKey: string };
  /** Adds thousands of extra logs, for benchmarks. */
  bulk?: BulkSize;
}

/** Writes the home directory of someone who has worked with every supported agent for a week. */
export async function writeSampleHome(directory: string, options: SampleHomeOptions = {}): Promise<void> {
  const { now = new Date(), connection, bulk } = options;
  const home = resolve(directory);
  const read = memoryReader(await sampleContent(now));
  const agents = AGENTS.filter(({ id }) => options.agents?.includes(id) ?? true);
  const sceneOf = ({ id }: AgentTraces): Scene => ({
    home,
    now,
    sessions: sessionsOf(id, home, now, read),
    profile: read('profile.md'),
  });

  for (const agent of agents) {
    const scene = sceneOf(agent);
    const logs = agent.log ? scene.sessions.map((session) => agent.log!(session, scene)) : [];
    await writeFiles(home, [...logs, ...(await agent.files(scene))]);
  }
  if (connection) {
    const { url, apiKey } = connection;
    const configuration = jsonFile('.quorindale/kxcli.conf', { url, api_key: apiKey, output: 'table' });
    await writeFiles(home, [{ ...configuration, secret: true }]);
  }
  if (bulk) {
    const writers = agents.filter((agent) => agent.log).map((agent) => ({ agent, scene: sceneOf(agent) }));
    await writeFiles(home, bulkLogs(writers, bulk));
    const largest = writers.find(({ agent }) => agent.id === 'claude-code') ?? writers[0]!;
    await writeLargestLog(largest, bulk.largest);
  }
}
