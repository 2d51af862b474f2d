import { setTimeout as wait } from 'node:timers/promises';
import type { MachineAddress } from '@shared/machines';
import { findFreeLocalPort, probeLocalTcpPort } from './local-port';
import { buildSshTunnelArgs, connectTimeout, sshProgram, stripHostBrackets, TUNNEL_SIGN } from './ssh-client';
import { type SupervisedProcess, startSupervisedProcess } from './supervised-process';

export interface OpenTunnel {
  ok: true;
  localPort: number;
  /** Resolves when the connection has ended, for any reason. */
  ended: Promise<unknown>;
}

const FIRST_PROBE_MS = 40;
const PROBE_INTERVAL_MS = 60;

/** Forwards a free local port to a server as the machine sees it, until the signal ends it. */
export async function openSshTunnel(
  machine: MachineAddress,
  remote: { host: string; port: number },
  timeoutMs: number,
  signal: AbortSignal,
): Promise<OpenTunnel | { ok: false; error: string }> {
  let localPort: number;
  try {
    localPort = await findFreeLocalPort();
  } catch (error) {
    return { ok: false, error: `无法分配本地转发端口：${(error as Error).message}` };
  }
  const forward = `${localPort}:${formatTunnelHost(remote.host)}:${remote.port}`;
  const args = buildSshTunnelArgs(machine, forward, connectTimeout(timeoutMs, 12));
  const ssh = startSupervisedProcess(sshProgram(), args);
  signal.addEventListener('abort', ssh.stop, { once: true });
  if (signal.aborted) ssh.stop();

  const error = await startError(ssh, localPort, timeoutMs);
  if (error === null) return { ok: true, localPort, ended: ssh.ended };
  ssh.stop();
  return { ok: false, error };
}

/** Resolves to null once the tunnel accepts connections, or else to the error message. */
async function startError(
  ssh: SupervisedProcess,
  localPort: number,
  timeoutMs: number,
): Promise<string | null> {
  const settled = new AbortController();
  const { signal } = settled;
  try {
    return await Promise.race([
      ssh.ended.then(({ code, startError }) =>
        startError
          ? `无法启动 SSH 隧道客户端：${startError}`
          : ssh.errorText() || `SSH 隧道进程异常退出（退出码 ${code ?? 'unknown'}）`,
      ),
      wait(timeoutMs, undefined, { signal }).then(
        () => ssh.errorText() || `SSH 隧道建立超时（${Math.round(timeoutMs / 1000)}s）`,
      ),
      untilAccepting(ssh, localPort, signal),
    ]);
  } finally {
    settled.abort();
  }
}

/**
 * Waits for ssh's own confirmation: another program may have taken the port and would receive the API key.
 */
async function untilAccepting(ssh: SupervisedProcess, port: number, signal: AbortSignal): Promise<null> {
  const isReady = async () => ssh.outputText().includes(TUNNEL_SIGN) && (await probeLocalTcpPort(port));
  await wait(FIRST_PROBE_MS);
  while (!signal.aborted && !(await isReady())) await wait(PROBE_INTERVAL_MS);
  return null;
}

function formatTunnelHost(host: string): string {
  const plain = stripHostBrackets(host);
  return plain.includes(':') ? `[${plain}]` : plain;
}
