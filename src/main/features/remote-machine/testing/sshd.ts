import { execFile } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { chmod, mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';
import type { MachineAddress, RemoteMachine } from '@shared/machines';
import { findFreeLocalPort } from './local-port';
import { type SupervisedProcess, startSupervisedProcess } from './supervised-process';

/** A machine to work on in tests: a real sshd on a loopback port, with a home directory of its own. */
export interface TestSshd extends Required<MachineAddress> {
  home: string;
  /** The same machine as it would be saved. */
  machine: RemoteMachine;
  /** For `ssh -F`: keeps the user's own settings and known hosts out of the test. */
  configFile: string;
  /** Makes `RemoteMachineService` reach this machine and write nothing outside the test's folders. */
  env: Record<'KX_DESKTOP_SSH_BIN' | 'KX_DESKTOP_SSH_CONFIG_FILE' | 'XDG_RUNTIME_DIR', string>;
  /** Returns the number of logins so far. */
  countLogins(): Promise<number>;
  /** Breaks all connections and refuses new ones, until `resume`. */
  pause(): Promise<void>;
  resume(): Promise<void>;
  close(): Promise<void>;
}

const SSHD = ['/usr/sbin/sshd', '/usr/bin/sshd', '/usr/local/sbin/sshd'].find(isExecutable);

/** For `test.skipIf`: the reason why no test sshd can run here, if any. */
export const missingSshd = SSHD ? '' : 'no sshd on this machine (Debian: openssh-server)';

const run = promisify(execFile);

interface SshdOptions {
  home: string;
  /** Shell code to run before each command, like the account's start-up file. */
  shellStart?: string;
  /** Further settings of the client's configuration. */
  clientSettings?: string;
}

export async function startTestSshd(options: SshdOptions): Promise<TestSshd> {
  const { home, shellStart = ':', clientSettings = '' } = options;
  if (!SSHD) throw new Error(missingSshd);
  // Short, because the path of a control socket has to fit.
  const folder = await mkdtemp(join(tmpdir(), 'sshd-'));
  const file = (name: string) => join(folder, name);
  const identityFile = file('key');
  await Promise.all(
    [identityFile, file('host-key')].map((path) =>
      run('ssh-keygen', ['-q', '-t', 'ed25519', '-N', '', '-f', path]),
    ),
  );

  const username = userInfo().username;
  // Root could read what nobody may read.
  const isRoot = process.getuid?.() === 0;
  const asOrdinaryUser = isRoot
    ? '/usr/bin/setpriv --bounding-set=-dac_override,-dac_read_search --inh-caps=-all'
    : '';
  const log = file('log');
  await writeFile(file('banner'), 'Permission denied to all others.\n');
  await writeFile(
    file('sshd_config'),
    `HostKey ${file('host-key')}
PidFile ${file('pid')}
AuthorizedKeysFile ${identityFile}.pub
AuthenticationMethods publickey
StrictModes no
UsePAM no
PrintMotd no
Banner ${file('banner')}
PermitUserRC no
# The account's real home directory stays out of it, also as the place where commands start.
SetEnv HOME=${home} PATH=/usr/local/bin:/usr/bin:/bin
ForceCommand cd && ${shellStart}; exec ${asOrdinaryUser} /bin/sh -c "$SSH_ORIGINAL_COMMAND"
`,
  );
  await writeFile(
    file('config'),
    `UserKnownHostsFile ${file('known_hosts')}
GlobalKnownHostsFile none
IdentityAgent none
IdentitiesOnly yes
${clientSettings}
`,
  );
  await writeFile(file('ssh'), `#!/bin/sh\nexec ssh -F ${file('config')} "$@"\n`);
  await chmod(file('ssh'), 0o700);
  // sshd refuses to start as root without this folder, which only its system service creates.
  if (isRoot) await mkdir('/run/sshd', { recursive: true });

  const program = SSHD;
  const listening = await startListening(program, file('sshd_config'), log);
  const { port } = listening;
  let server: SupervisedProcess | undefined = listening.server;
  const stop = async () => {
    // Stopping sshd leaves its sessions running, and with them a client's shared connection.
    const pid = Number(await readFile(file('pid'), 'utf8').catch(() => 0));
    const sessions = pid ? await descendantsOf(pid) : [];
    server?.stop();
    await server?.ended;
    server = undefined;
    for (const session of sessions) endIfRunning(session);
  };

  const address = { host: '127.0.0.1', port, username, identityFile };
  return {
    ...address,
    home,
    machine: {
      ...address,
      id: `test-${port}`,
      name: 'Test machine',
      lastLatencyMs: 1,
      remoteHomeDir: home,
      remoteHostname: 'test',
      remotePlatform: process.platform,
      source: 'manual',
      verifiedAt: new Date().toISOString(),
    },
    configFile: file('config'),
    env: {
      KX_DESKTOP_SSH_BIN: file('ssh'),
      KX_DESKTOP_SSH_CONFIG_FILE: file('config'),
      XDG_RUNTIME_DIR: folder,
    },
    async countLogins() {
      return (await readFile(log, 'utf8')).match(/Accepted publickey/g)?.length ?? 0;
    },
    pause: stop,
    async resume() {
      await writeFile(log, '');
      server = startSupervisedProcess(program, sshdArgs(file('sshd_config'), port, log));
      if (!(await isListening(server, log))) throw new Error(await readFile(log, 'utf8'));
    },
    async close() {
      await stop();
      await rm(folder, { recursive: true, force: true });
    },
  };
}

/** A port that was free a moment ago may be another program's by now. */
async function startListening(
  program: string,
  config: string,
  log: string,
): Promise<{ server: SupervisedProcess; port: number }> {
  for (let triesLeft = 4; ; triesLeft--) {
    const port = await findFreeLocalPort();
    await writeFile(log, '');
    const server = startSupervisedProcess(program, sshdArgs(config, port, log));
    if (await isListening(server, log)) return { server, port };
    const reason = `${server.errorText()} ${await readFile(log, 'utf8')}`;
    if (!triesLeft) throw new Error(`sshd did not start: ${reason}`);
  }
}

const sshdArgs = (config: string, port: number, log: string) => [
  ...['-D', '-f', config, '-o', `ListenAddress=127.0.0.1:${port}`, '-E', log],
];

/** Returns false if the server exited instead. */
async function isListening(server: SupervisedProcess, log: string): Promise<boolean> {
  const ended = server.ended.then(() => true);
  for (;;) {
    if ((await readFile(log, 'utf8')).includes('Server listening')) return true;
    if (await Promise.race([ended, wait(10, false)])) return false;
  }
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

async function descendantsOf(parent: number): Promise<number[]> {
  const { stdout } = await run('ps', ['-A', '-o', 'pid=,ppid=']);
  const processes = stdout.split('\n').map((line) => line.trim().split(/\s+/).map(Number));
  const below = (pid: number): number[] =>
    processes.filter(([, ppid]) => ppid === pid).flatMap(([child]) => [child!, ...below(child!)]);
  return below(parent);
}

function endIfRunning(pid: number): void {
  try {
    process.kill(pid, 'SIGTERM');
  } catch {
    // The process already exited with the server.
  }
}
