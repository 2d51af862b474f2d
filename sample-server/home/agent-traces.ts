import { PLUGIN_VERSION } from '../install-scripts/scripts';
import { type HomeFile, type HomeLink, jsonFile } from './home-file';
import type { Memory, Session } from './session';

/** What an agent's files are made from. */
export interface Scene {
  /** Absolute. */
  home: string;
  now: Date;
  sessions: Session[];
  /** What a session starts with. */
  profile: Memory;
}

/** Everything that one agent leaves in a home directory. */
export interface AgentTraces {
  id: string;
  files(scene: Scene): (HomeFile | HomeLink)[];
  /** The log of one session alone, for agents that write one file for each. */
  log?(session: Session, scene: Scene): HomeFile;
}

/** Only for finding it: nothing in the client may start an agent to look for it. */
export const program = (name: string): HomeFile => ({
  path: `.local/bin/${name}`,
  content: `#!/bin/sh\necho "${name} of the sample home"\n`,
  executable: true,
});

/** The versions of installed plug-ins: what the sample server offers, and clearly behind it. */
export const CURRENT_PLUGIN = PLUGIN_VERSION;
export const OLD_PLUGIN = '0.3.1';

/** What the installer notes about the plug-in that it put into an agent. */
export const integration = (agent: string): HomeFile =>
  jsonFile(`.quorindale/agent-integrations/${agent}/integration.json`, {
    name: 'quorindale-memory',
    version: CURRENT_PLUGIN,
  });

/** A working directory as several agents write it into a directory name. */
export const slugOf = (path: string) => path.replace(/[^A-Za-z0-9]/g, '-');
