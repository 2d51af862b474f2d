import type { MachineAddress } from '@shared/machines';
import { execOverSsh } from './ssh-client';

/** System information reported by a machine. */
interface MachineFacts {
  hostname: string;
  platform: string;
  homeDir: string;
}

export interface ReachedMachine extends MachineFacts {
  ok: true;
  message: string;
  latencyMs: number;
}

type UnreachedMachine = { ok: false; message: string; latencyMs: number };

const TEST_TIMEOUT_MS = 12_000;

const TAGS = { hostname: '__KX_HOST__=', platform: '__KX_OS__=', homeDir: '__KX_HOME__=' };

const FACTS_COMMAND = `sh -c '${[
  `echo "${TAGS.hostname}$(hostname 2>/dev/null || echo remote)"`,
  `echo "${TAGS.platform}$(uname -s | tr A-Z a-z)"`,
  `echo "${TAGS.homeDir}$HOME"`,
].join('; ')}'`;

const FAILURES: [pattern: RegExp, message: string][] = [
  [/permission denied/i, 'SSH 鉴权失败，请确认本机已配置公钥免密登录或指定正确的私钥路径'],
  [/could not resolve hostname/i, '无法解析主机名，请检查 Host 地址或 ~/.ssh/config 配置'],
  [/connection refused/i, '远端拒绝连接，请检查 SSH 服务和端口号'],
  [/timed out|timeout/i, '连接超时，请检查网络连通性或跳板机配置'],
];

/** Tests the login over a fresh SSH connection, never a shared one. */
export async function testMachine(machine: MachineAddress): Promise<ReachedMachine | UnreachedMachine> {
  const started = performance.now();
  const run = await execOverSsh(machine, FACTS_COMMAND, {
    timeoutMs: TEST_TIMEOUT_MS,
    shareConnection: false,
  });
  const latencyMs = Math.round(performance.now() - started);
  if (!run.ok) return { ok: false, message: explainFailure(run.error ?? ''), latencyMs };
  const facts = readMachineFacts(run.stdout, machine.host);
  const message = `连接成功（${facts.hostname} · ${facts.platform} · ${latencyMs}ms）`;
  return { ok: true, message, latencyMs, ...facts };
}

/** A login script may print lines of its own, and an unusual shell may print none of ours. */
function readMachineFacts(output: string, host: string): MachineFacts {
  const lines = output
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const tagged = (tag: string) => lines.find((line) => line.startsWith(tag))?.slice(tag.length);
  const hostname = tagged(TAGS.hostname);
  return {
    hostname: hostname || lines[0] || host,
    platform: tagged(TAGS.platform) || lines[1] || 'linux',
    homeDir: tagged(TAGS.homeDir) ?? (hostname ? '' : (lines[2] ?? '')),
  };
}

function explainFailure(detail: string): string {
  const known = FAILURES.find(([pattern]) => pattern.test(detail));
  return known?.[1] ?? (detail || 'SSH 连接校验失败');
}
