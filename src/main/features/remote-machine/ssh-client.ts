import { runProcess } from '@desktop-kit/system/child-process';
import { expandHome } from '@main/shared/home-folder';
import type { MachineAddress } from '@shared/machines';
import { controlSocketPath } from './control-socket';
import { DEFAULT_SSH_PORT } from './machine-input';

export interface SshExecResult {
  ok: boolean;
  code: number | null;
  stdout: string;
  stderr: string;
  error?: string;
}

export interface ExecOptions {
  timeoutMs?: number;
  maxOutputBytes?: number;
  stdin?: string;
  /** False forces a new login, so an existing connection can't hide a wrong key. */
  shareConnection?: boolean;
}

const DEFAULT_TIMEOUT_MS = 20_000;
const SHARED_CONNECTION_IDLE_SECONDS = 120;
const NO_SHARING = ['ControlMaster=no', 'ControlPath=none'];

// A dead connection is noticed after about 45 seconds.
const KEEP_ALIVE = ['ServerAliveInterval=15', 'ServerAliveCountMax=3'];

export const sshProgram = () => process.env.KX_DESKTOP_SSH_BIN?.trim() || 'ssh';

/** Runs one command on a machine. Never throws, and never asks for a password. */
export async function execOverSsh(
  machine: MachineAddress,
  command: string,
  options: ExecOptions = {},
): Promise<SshExecResult> {
  const { timeoutMs = DEFAULT_TIMEOUT_MS, maxOutputBytes, stdin, shareConnection = true } = options;
  const sharing = shareConnection ? shareOptions(await controlSocketPath(machine)) : NO_SHARING;
  const args = buildSshCommandArgs(machine, command, connectTimeout(timeoutMs, 15), sharing);
  const run = await runProcess(sshProgram(), args, { input: stdin, timeoutMs, maxOutputBytes });

  const { code, stdout, stderr } = run;
  if (code === 0) return { ok: true, code, stdout, stderr };
  const failed = { ok: false, code, stdout, stderr };
  if (run.ended === 'timed-out') {
    return { ...failed, error: `SSH 命令执行超时（${Math.round(timeoutMs / 1000)}s）` };
  }
  if (run.ended === 'not-started') return { ...failed, error: `无法启动 SSH 客户端：${run.startError}` };
  return { ...failed, error: stderr.trim() || `SSH 退出码 ${code}` };
}

function buildSshCommandArgs(
  machine: MachineAddress,
  command: string,
  connectTimeoutSeconds: number,
  sharing: readonly string[],
): string[] {
  return [
    ...sshOptions([
      'BatchMode=yes',
      `ConnectTimeout=${connectTimeoutSeconds}`,
      ...KEEP_ALIVE,
      'StrictHostKeyChecking=accept-new',
      ...sharing,
    ]),
    ...destinationArgs(machine),
    command,
  ];
}

/** The marker that ssh prints once the local port is bound. Not available on Windows. */
export const TUNNEL_SIGN = process.platform === 'win32' ? '' : 'forwarding';

/** `forward` reads "local port:remote host:remote port". */
export function buildSshTunnelArgs(
  machine: MachineAddress,
  forward: string,
  connectTimeoutSeconds: number,
): string[] {
  return [
    '-N',
    '-T',
    ...sshOptions([
      'BatchMode=yes',
      'ExitOnForwardFailure=yes',
      `ConnectTimeout=${connectTimeoutSeconds}`,
      ...KEEP_ALIVE,
      'StrictHostKeyChecking=accept-new',
      // Don't share the connection, so that closing a tunnel affects nothing else.
      ...NO_SHARING,
      ...(TUNNEL_SIGN && ['PermitLocalCommand=yes', `LocalCommand=echo ${TUNNEL_SIGN}`]),
    ]),
    '-L',
    `127.0.0.1:${forward}`,
    ...destinationArgs(machine),
  ];
}

/** Port, key and destination. What follows "--" is never read as an option. */
export function destinationArgs({ host, port, username, identityFile }: MachineAddress): string[] {
  const user = username?.trim();
  const key = identityFile?.trim();
  // ssh doesn't accept brackets around an IPv6 address.
  const destination = stripHostBrackets(host);
  return [
    ...(port && port !== DEFAULT_SSH_PORT ? ['-p', String(port)] : []),
    ...(key ? ['-i', expandHome(key)] : []),
    '--',
    user ? `${user}@${destination}` : destination,
  ];
}

export function stripHostBrackets(host: string): string {
  return host.trim().replace(/^\[|\]$/g, '');
}

/** Returns the part of a time limit that ssh may spend on reaching the machine, in seconds. */
export function connectTimeout(timeoutMs: number, most: number): number {
  return Math.min(Math.max(Math.floor(timeoutMs / 1000), 4), most);
}

function shareOptions(controlPath: string | undefined): string[] {
  if (!controlPath) return [];
  return [
    'ControlMaster=auto',
    `ControlPersist=${SHARED_CONNECTION_IDLE_SECONDS}`,
    `ControlPath=${controlPath}`,
  ];
}

function sshOptions(options: readonly string[]): string[] {
  return options.flatMap((option) => ['-o', option]);
}
