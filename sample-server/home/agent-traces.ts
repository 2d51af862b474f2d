import { PLUGIN_VERSION } from '../install-scripts/scripts';
import { type HomeFile, type HomeLink, jsonFile } from './home-file';
import type { Memory, Session } from './session';

/** The inputs from which an agent's files are generated. */
export interface Scene {
  /** An absolute path. */
  home: string;
  now: Date;
  sessions: Session[];
  /** The memory injected at the start of a session. */
  profile: Memory;
}

/** Everything that one agent leaves in a home directory. */
export interface AgentTraces {
  id: string;
  files(scene: Scene): (HomeFile | HomeLink)[] | Promise<(HomeFile | HomeLink)[]>;
  /** Builds the log of one session, for agents that write one file per session. */
  log?(session: Session, scene: Scene): HomeFile;
}

/** A stub program that exists only to be detected. The client must never run it. */
export const program = (name: string): HomeFile => ({
  path: `.local/bin/${name}`,
  content: `#!/bin/sh\necho "${name} of the sample home"\n`,
  executable: true,
});

/** The installed plug-in versions: the one that the sample server offers, and an outdated one. */
export const CURRENT_PLUGIN = PLUGIN_VERSION;
export const OLD_PLUGIN = '0.3.1';

/** The record that the installer writes for an agent's plug-in. */
export const integration = (agent: string): HomeFile =>
  jsonFile(`.quorindale/agent-integrations/${agent}/integration.json`, {
    name: 'quorindale-memory',
    version: CURRENT_PLUGIN,
  });

/** Encodes a working directory as a folder name, the way several agents do. */
export const slugOf = (path: string) => path.replace(/[^A-Za-z0-9]/g, '-');
