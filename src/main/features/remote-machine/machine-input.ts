import type { MachineAddress, MachineInput } from '@shared/machines';

export type ValidatedMachine =
  { ok: true; address: MachineAddress & { port: number } } | { ok: false; message: string };

export const DEFAULT_SSH_PORT = 22;

/** Trims what the user typed, and refuses what ssh or a remote shell could misread. */
export function validateMachineInput(input: MachineInput): ValidatedMachine {
  const host = input.host.trim();
  if (!host) return refuse('请输入远端主机地址或 SSH Config 别名');
  if (/[\s;&|`$<>\\]|^-/.test(host)) return refuse('主机地址包含非法字符');

  const username = input.username?.trim();
  if (username && /[\s;&|`$<>\\]|^-/.test(username)) return refuse('用户名包含非法字符');

  const port = Number.isFinite(input.port) ? Math.trunc(input.port!) : DEFAULT_SSH_PORT;
  if (port < 1 || port > 65535) return refuse('端口必须在 1–65535 之间');

  const identityFile = input.identityFile?.trim();
  const address = { host, port, ...(username && { username }), ...(identityFile && { identityFile }) };
  return { ok: true, address };
}

const refuse = (message: string): ValidatedMachine => ({ ok: false, message });
