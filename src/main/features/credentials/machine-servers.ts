import type { ConnectionTestResult, HeaderEntry } from '@shared/connections';
import type { RemoteMachine } from '@shared/machines';
import type { RemoteMachineService, TunnelOptions } from '../remote-machine/remote-machine.service';
import type { ConnectionTestInput } from './check-connection';
import type { ConnectionProfile } from './connection-profile';
import { classifyProfileKind, isLoopbackBaseUrl, rewriteRemoteLoopbackUrl } from './server-address';

export type LoopbackVerification =
  | { ok: true; check: ConnectionTestResult; resolvedBaseUrl: string; viaSshTunnel: boolean }
  | { ok: false; reason: string; check?: ConnectionTestResult };

interface Access {
  apiKey: string;
  extraHeaders?: HeaderEntry[];
}

type TunnelledServer = Pick<
  ConnectionProfile,
  'baseUrl' | 'machineId' | 'machineName' | 'remoteOriginalUrl' | 'viaSshTunnel'
>;

const DIRECT_TEST_TIMEOUT_MS = 4000;
const TUNNEL_TIMEOUT_MS = 8000;

/**
 * Reaches servers that a remote machine addresses by loopback, either by the machine's host name or through
 * an SSH tunnel.
 */
export class MachineServers {
  constructor(
    private readonly machines: RemoteMachineService | undefined,
    private readonly test: (input: ConnectionTestInput) => Promise<ConnectionTestResult>,
  ) {}

  /** Tests a saved connection, first finding a route to its server if none is known. */
  async reach(
    profile: ConnectionProfile,
    machine: RemoteMachine | null,
    apiKey: string,
  ): Promise<{ check: ConnectionTestResult; way?: Partial<ConnectionProfile> }> {
    const access = { apiKey, extraHeaders: profile.extraHeaders };
    if (machine && profile.viaSshTunnel) {
      const check = await this.testThroughTunnel(machine, tunnelTarget(profile), access);
      if (!check.ok) this.machines?.closeHttpTunnel(machine, tunnelTarget(profile));
      return { check };
    }
    if (!machine || profile.machineId !== machine.id || !isLoopbackBaseUrl(profile.baseUrl)) {
      return { check: await this.test({ ...access, baseUrl: profile.baseUrl }) };
    }

    const host = (await this.machines?.resolveHostName(machine)) || machine.host;
    const directUrl = rewriteRemoteLoopbackUrl(profile.baseUrl, host);
    const found = await this.verifyRemoteLoopbackEndpoint(machine, profile.baseUrl, directUrl, access);
    if (!found.ok) return { check: { ok: false, message: found.reason } };
    return {
      check: found.check,
      way: {
        baseUrl: found.resolvedBaseUrl,
        kind: classifyProfileKind(found.resolvedBaseUrl),
        remoteOriginalUrl: tunnelTarget(profile),
        viaSshTunnel: found.viaSshTunnel || undefined,
      },
    };
  }

  /** Finds a route to a server, trying a direct connection before a tunnel. A working tunnel stays open. */
  async verifyRemoteLoopbackEndpoint(
    machine: RemoteMachine,
    loopbackUrl: string,
    directUrl: string | null,
    access: Access,
  ): Promise<LoopbackVerification> {
    const candidate = directUrl === loopbackUrl ? null : directUrl;
    let directError = '';
    if (candidate) {
      const check = await this.test({ ...access, baseUrl: candidate, timeoutMs: DIRECT_TEST_TIMEOUT_MS });
      if (check.ok) return { ok: true, check, resolvedBaseUrl: candidate, viaSshTunnel: false };
      if (isKeyRefused(check)) return { ok: false, reason: check.message, check };
      directError = check.message;
    }
    if (!this.machines) {
      const reason = `远端配置使用回环地址 ${loopbackUrl}，且当前无法建立 SSH 隧道连接`;
      return { ok: false, reason: directError || reason };
    }

    const tunnel = await this.machines.ensureHttpTunnel(machine, loopbackUrl, {
      timeoutMs: TUNNEL_TIMEOUT_MS,
    });
    if (!tunnel.ok) {
      const attempts = [
        ...(candidate ? [`直连 ${candidate} 失败（${directError || '不可达'}）`] : []),
        `SSH 隧道转发失败（${tunnel.error || '无法建立本地端口转发'}）`,
      ];
      const advice = `请确认远端机器 ${machine.name} 上的 Quorindale 服务已启动，或检查 SSH 端口转发权限`;
      return { ok: false, reason: `${attempts.join('；')}。${advice}` };
    }
    const check = await this.test({ ...access, baseUrl: tunnel.localBaseUrl, timeoutMs: TUNNEL_TIMEOUT_MS });
    if (check.ok) return { ok: true, check, resolvedBaseUrl: loopbackUrl, viaSshTunnel: true };

    this.machines.closeHttpTunnel(machine, loopbackUrl);
    if (isKeyRefused(check)) return { ok: false, reason: check.message, check };
    const port = portOf(loopbackUrl);
    const reason =
      (candidate ? `直连 ${candidate} 失败，` : '') +
      `通过 SSH 隧道转发至远端 ${loopbackUrl} 校验也未通过（${check.message}）。` +
      `请确认远端机器 ${machine.name} 上的 Quorindale 服务已启动` +
      (port ? `并监听 ${port} 端口` : '');
    return { ok: false, reason, check };
  }

  /** Tests a server through a tunnel. If there is no response, retries once with a new tunnel. */
  async testThroughTunnel(
    machine: RemoteMachine,
    serverUrl: string,
    access: Access,
  ): Promise<ConnectionTestResult> {
    const attempt = async (options: TunnelOptions) => {
      const tunnel = await this.machines!.ensureHttpTunnel(machine, serverUrl, {
        ...options,
        timeoutMs: TUNNEL_TIMEOUT_MS,
      });
      if (!tunnel.ok) return { error: tunnel.error };
      const input = { ...access, baseUrl: tunnel.localBaseUrl, timeoutMs: TUNNEL_TIMEOUT_MS };
      return { port: tunnel.localPort, check: await this.test(input) };
    };

    const first = await attempt({});
    if (!first.check) return { ok: false, message: tunnelFailure(machine.name, first.error) };
    if (first.check.ok || first.check.status !== undefined) return first.check;
    const second = await attempt({ forceReconnect: true, failedPort: first.port });
    return second.check ?? first.check;
  }

  /** Returns the URL to use for a profile's server now. Throws with a message for the user. */
  async resolveTransportBaseUrl(profile: TunnelledServer, options: TunnelOptions = {}): Promise<string> {
    if (!profile.viaSshTunnel) return profile.baseUrl;
    if (!this.machines) throw new Error('当前环境不支持 SSH 隧道转发');
    const machine = profile.machineId
      ? await this.machines.getMachineById(profile.machineId)
      : await this.machines.getActiveMachine();
    if (!machine) {
      const name = profile.machineName ?? profile.machineId ?? '';
      throw new Error(`未找到远端机器 ${name} 的 SSH 配置，无法建立转发隧道`);
    }
    const tunnel = await this.machines.ensureHttpTunnel(machine, tunnelTarget(profile), options);
    if (!tunnel.ok) throw new Error(tunnelFailure(machine.name, tunnel.error));
    return tunnel.localBaseUrl;
  }

  async closeTunnelOf(profile: TunnelledServer): Promise<void> {
    if (!profile.viaSshTunnel || !profile.machineId) return;
    const machine = await this.machines?.getMachineById(profile.machineId);
    if (machine) this.machines?.closeHttpTunnel(machine, tunnelTarget(profile));
  }
}

/** Returns the server's URL as seen from its own machine. */
export function tunnelTarget({ remoteOriginalUrl, baseUrl }: TunnelledServer): string {
  return remoteOriginalUrl || baseUrl;
}

function tunnelFailure(machineName: string, error: string | undefined): string {
  return `无法建立到远端机器 ${machineName} 的 SSH 隧道：${error || '未知错误'}`;
}

/** A refused key is final: another route to the same server would not help. */
function isKeyRefused({ status }: ConnectionTestResult): boolean {
  return status === 401 || status === 403;
}

function portOf(url: string): string {
  if (!URL.canParse(url)) return '';
  const { port, protocol } = new URL(url);
  return port || (protocol === 'https:' ? '443' : '80');
}
