import { textFor } from '@desktop-kit/services/interface-language';
import type { MachineAddress } from '@shared/machines';
import { execOverSsh } from './ssh-client';
import { explainSshFailure } from './ssh-failure';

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
const noPython = () =>
  textFor(
    '已连接，但该机器没有可用的 Python 3：读取 Agent、会话、记忆与技能都需要它，请先安装',
    'Connected, but the machine has no Python 3. Install it first: reading agents, sessions, memories and skills needs it.',
  );

const TAGS = {
  hostname: '__KX_HOST__=',
  platform: '__KX_OS__=',
  homeDir: '__KX_HOME__=',
  python: '__KX_PYTHON__=',
};

const FACTS_COMMAND = `sh -c '${[
  // A login script may have left an unfinished line.
  'echo',
  `echo "${TAGS.hostname}$(hostname 2>/dev/null || echo remote)"`,
  `echo "${TAGS.platform}$(uname -s | tr A-Z a-z)"`,
  `echo "${TAGS.homeDir}$HOME"`,
  // Some systems have a python3 that only offers to install it.
  `echo "${TAGS.python}$(python3 -c "print(3)" 2>/dev/null)"`,
].join('; ')}'`;

/** Tests a new login, never a shared one. If it succeeds, later connections share it. */
export async function testMachine(machine: MachineAddress): Promise<ReachedMachine | UnreachedMachine> {
  const started = performance.now();
  const run = await execOverSsh(machine, FACTS_COMMAND, {
    timeoutMs: TEST_TIMEOUT_MS,
    isNewLogin: true,
  });
  const latencyMs = Math.round(performance.now() - started);
  if (!run.ok) return { ok: false, message: explainSshFailure(run) || 'SSH 连接校验失败', latencyMs };
  if (hasNoPython(run.stdout)) return { ok: false, message: noPython(), latencyMs };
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

/** Undecided if an unusual shell printed none of our lines. */
function hasNoPython(output: string): boolean {
  return new RegExp(`^${TAGS.python}\\s*$`, 'm').test(output);
}
