import type { AgentInfo } from '@shared/agents';
import type { RemoteMachine } from '@shared/machines';
import type { RemoteMachineService, SshExecResult } from '../remote-machine/remote-machine.service';
import type { ActiveConnection } from './active-connection';
import type { AgentSpec } from './agent-catalog';
import type {
  AgentInstallation,
  AgentMachine,
  AgentSearch,
  InstallOutcome,
  SyncOutcome,
} from './agent-machine';
import { ensureRemoteKxCliConf } from './configuration/kxcli-conf-file';
import { describeAgent } from './detection/agent-info';
import { findOnRemoteMachine } from './detection/remote-findings';
import { buildInstallCommand } from './installer/install-command';
import {
  endOfOutput,
  extractInstallerErrorSummary,
  inspectInstallerZeroExitOutput,
} from './installer/installer-output';
import { extractDetectedCliDirs } from './installer/installer-path';
import { resolveInstallerRequirements } from './installer/installer-requirements';
import { buildInstallerScript } from './installer/installer-script';

/** The agents of a saved machine, over SSH. Its shell is always a POSIX one. */
export class RemoteAgents implements AgentMachine {
  readonly label: string;

  constructor(
    private readonly machine: RemoteMachine,
    private readonly machines: RemoteMachineService,
  ) {
    this.label = `远端 ${machine.name} `;
  }

  async detect(specs: readonly AgentSpec[], search: AgentSearch): Promise<AgentInfo[]> {
    const { connection, latestVersions = new Map() } = search;
    const findings = await findOnRemoteMachine(specs, this.machine, this.machines);
    const { configured, error } = findings;
    const describeAbsence = (leftover?: string) => {
      if (error) return `${this.label}扫描失败：${error}`;
      if (leftover) return `${this.label}仅检测到残留配置目录（${leftover}），未找到可执行文件`;
      return `${this.label}未检测到可执行文件`;
    };
    const context = {
      isRemote: true,
      platform: 'linux' as const,
      connection,
      configured,
      latestVersions,
      describeAbsence,
    };
    return specs.map((spec) => describeAgent(spec, findings.of(spec), context));
  }

  async sync(spec: AgentSpec, connection: ActiveConnection): Promise<SyncOutcome> {
    const { name } = this.machine;
    const configuration = await ensureRemoteKxCliConf(connection, this.machine, this.machines);
    if (!configuration.ok) {
      return { ok: false, message: `同步配置到远端 ${name} 失败：${configuration.error || 'SSH 写入失败'}` };
    }
    const { path: configPath } = configuration;
    const message = `已在远端 ${name} 同步 ~/.quorindale/kxcli.conf`;
    if (spec.installMode === 'cli') return { ok: true, configPath, message };
    const command = buildInstallCommand(spec, connection, 'linux');
    if (spec.installMode === 'manual') {
      const hint = `已同步远端 ${name} 的 kxcli.conf；${spec.name} 请在远端终端运行：${command}`;
      return { ok: true, command, message: hint };
    }
    const hint = `${message}，可点击「一键接入」在远端安装 ${spec.name} 插件`;
    return { ok: true, command, configPath, message: hint };
  }

  async install({ spec, agent, connection }: AgentInstallation): Promise<InstallOutcome> {
    const { name, remotePlatform } = this.machine;
    if (spec.id === 'dsh-desktop' && (remotePlatform || 'linux').toLowerCase() === 'linux') {
      const message = `远端 ${name} 为 Linux 环境，DeepSeek Harness Desktop 插件仅支持 macOS 与 Windows`;
      return { ok: false, message };
    }
    const configuration = await ensureRemoteKxCliConf(connection, this.machine, this.machines);
    const server = configuration.ok ? configuration.server : connection;
    const stdin = buildInstallerScript(spec, server, extractDetectedCliDirs(agent.evidence));
    const { timeoutMs } = resolveInstallerRequirements(spec);
    const run = await this.machines.execOnMachine(this.machine, 'bash -s', { stdin, timeoutMs });
    const output = `${run.stdout}\n${run.stderr}`.trim();
    return {
      command: buildInstallCommand(spec, server, 'linux'),
      output: endOfOutput(output),
      ...this.#describeRun(spec, run, output),
    };
  }

  #describeRun(spec: AgentSpec, { code, error }: SshExecResult, output: string) {
    const { name } = this.machine;
    if (code !== 0) {
      const summary = extractInstallerErrorSummary(output);
      const exit = code === null ? error || '执行异常' : `退出码 ${code}`;
      const message = summary
        ? `远端 ${name} 安装 ${spec.name} 失败（${exit}）：${summary}`
        : `远端 ${name} 安装 ${spec.name} 失败：${error || exit}`;
      return { ok: false, message };
    }
    const verdict = inspectInstallerZeroExitOutput(output);
    const done = `已在远端 ${name} 完成 ${spec.name} 插件安装`;
    switch (verdict.kind) {
      case 'failed':
        return { ok: false, message: `远端 ${name} 安装 ${spec.name} 未完成：${verdict.reason}` };
      case 'credential-warning':
        return { ok: true, message: `${done}，但服务校验异常：${verdict.reason}` };
      case 'ok':
        return { ok: true, message: done };
    }
  }
}
