import { isIP } from 'node:net';
import { runProcess } from '@desktop-kit/system/child-process';
import { AnswerCache } from '@main/shared/answer-cache';
import type { MachineAddress } from '@shared/machines';
import { DEFAULT_SSH_PORT } from './machine-input';
import { destinationArgs, sshProgram, stripHostBrackets } from './ssh-client';
import { readSshConfigHosts, withoutQuotes } from './ssh-config';

const RESOLVED_HOST_CACHE_TTL_MS = 60_000;

// Only an OpenSSH client that understands "-G" prints these beside the host name.
const SSH_G_VALIDATION_DIRECTIVES = [
  'addressfamily',
  'batchmode',
  'connecttimeout',
  'forwardagent',
  'port',
  'proxyjump',
  'serveraliveinterval',
  'user',
];

/** Finds the real name or address behind a host as the user entered it. */
export class HostNameResolver {
  readonly #resolved = new AnswerCache<string>();

  async resolve(machine: MachineAddress): Promise<string> {
    const host = stripHostBrackets(machine.host);
    if (!host || isIP(host)) return host;

    const { port = DEFAULT_SSH_PORT, username = '', identityFile = '' } = machine;
    const key = [host, port, username, identityFile].join('|');
    return this.#resolved.find(key, async () => {
      const configured = (await readSshConfigHosts()).find(({ alias }) => alias === host)?.hostName;
      const hostName = stripHostBrackets(configured?.trim() || (await askSsh(machine))) || host;
      return { value: hostName, lifetimeMs: RESOLVED_HOST_CACHE_TTL_MS };
    });
  }

  forget(): void {
    this.#resolved.clear();
  }
}

export function parseSshGHostName(text: string): string {
  let hostName = '';
  let isOpenSsh = false;
  for (const line of text.split('\n')) {
    const [, keyword = '', value = ''] = line.trim().match(/^([\w-]+)\s+(.+)$/) ?? [];
    if (keyword.toLowerCase() === 'hostname') hostName = withoutQuotes(value) || hostName;
    if (SSH_G_VALIDATION_DIRECTIVES.includes(keyword.toLowerCase())) isOpenSsh = true;
  }
  return isOpenSsh ? hostName : '';
}

/** Lets ssh resolve the host, since it understands included files and patterns. */
async function askSsh(machine: MachineAddress): Promise<string> {
  const run = await runProcess(sshProgram(), ['-G', ...destinationArgs(machine)], {
    timeoutMs: 3000,
    maxOutputBytes: 128 * 1024,
  });
  return run.code === 0 ? parseSshGHostName(run.stdout) : '';
}
