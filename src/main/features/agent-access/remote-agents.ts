/*
 * Detects, configures and installs agents on one saved machine, reaching it through the shared
 * machine service. Detection looks at the machine once for the whole list of agents, and syncing
 * handles the kxcli configuration before the agent's MCP entries. Installing and resuming share
 * one runner and one way of concluding, so a run that is picked up later is judged like a fresh
 * one. Failures that the helpers report come back as outcomes with `ok: false`.
 */
import type { RemoteMachine } from '@shared/machines';
import type { RemoteMachineService } from '../remote-machine/remote-machine.service';
import { explainSshFailure } from '../remote-machine/ssh-failure';
import type { ActiveConnection } from './active-connection';
import type { AgentSpec } from './agent-catalog';
import type {
  AgentDetection,
  AgentInstallation,
  AgentMachine,
  AgentSearch,
  InstallOutcome,
  SyncOutcome,
} from './agent-machine';
import { ensureRemoteKxCliConf, serverForInstaller } from './configuration/kxcli-conf-file';
import { updateRemoteMcpEntries } from './configuration/mcp-entry';
import { describeAgent } from './detection/agent-info';
import { findOnRemoteMachine } from './detection/remote-findings';
import { concludeInstallation } from './installer/conclude-installation';
import { buildInstallCommand } from './installer/install-command';
import type { InstallerRunResult, RunBash } from './installer/installation-run';
import type { Conclude, Installations, PendingInstallation } from './installer/installations';
import { extractInstallerErrorSummary, inspectInstallerZeroExitOutput } from './installer/installer-output';
import { extractDetectedCliDirs } from './installer/installer-path';
import { buildInstallerScript } from './installer/installer-script';

/** The agents of a saved machine, over SSH. Its shell is always a POSIX one. */
export class RemoteAgents implements AgentMachine {
  readonly label: string;

  constructor(
    private readonly machine: RemoteMachine,
    private readonly machines: RemoteMachineService,
    private readonly installations: Installations,
  ) {
    // The trailing space separates the name from the text that `detect` appends, as in "远端 dev
    // 未检测到可执行文件" for a machine named dev.
    this.label = `远端 ${machine.name} `;
  }

  /**
   * One lookup serves all specs, and its failure is returned unchanged, so no agent is described
   * from partial findings.
   */
  async detect(specs: readonly AgentSpec[], search: AgentSearch): Promise<AgentDetection> {
    const { connection, latestVersions = new Map() } = search;
    const findings = await findOnRemoteMachine(specs, this.machine, this.machines);
    if (!findings.ok) return findings;
    const describeAbsence = (leftover?: string) => {
      if (leftover) return `${this.label}仅检测到残留配置目录（${leftover}），未找到可执行文件`;
      return `${this.label}未检测到可执行文件`;
    };
    const context = {
      isRemote: true,
      platform: 'linux' as const,
      connection,
      configured: findings.configured,
      latestVersions,
      describeAbsence,
    };
    return { ok: true, agents: specs.map((spec) => describeAgent(spec, findings.of(spec), context)) };
  }

  /**
   * The MCP entries are touched only after the configuration has succeeded. The install mode then
   * decides what comes back: 'cli' gives no command, 'manual' puts the command into the message
   * too, and other modes return it beside the configuration path.
   */
  async sync(spec: AgentSpec, connection: ActiveConnection): Promise<SyncOutcome> {
    const { name } = this.machine;
    const configuration = await ensureRemoteKxCliConf(connection, this.machine, this.machines);
    if (!configuration.ok) {
      return { ok: false, message: `同步配置到远端 ${name} 失败：${configuration.error || 'SSH 写入失败'}` };
    }
    const { path: configPath } = configuration;
    const { leftAlone } = await updateRemoteMcpEntries(spec, connection, this.machine, this.machines);
    // The configuration step has already succeeded here and isn't undone, although the outcome is
    // a failure.
    if (leftAlone) return { ok: false, configPath: leftAlone.path, message: leftAlone.message };
    const message = `已在远端 ${name} 同步 ~/.quorindale/kxcli.conf`;
    if (spec.installMode === 'cli') return { ok: true, configPath, message };
    const command = buildInstallCommand(spec, connection, 'linux');
    if (spec.installMode === 'manual') {
      const hint = `已同步远端 ${name} 的 kxcli.conf；${spec.name} 请在远端终端运行：${command}`;
      return { ok: true, command, message: hint };
    }
    return { ok: true, command, configPath, message };
  }

  async install({ spec, agent, connection, signal }: AgentInstallation): Promise<InstallOutcome> {
    const { name, remotePlatform } = this.machine;
    // A machine without a known platform counts as Linux, so both undefined and "Linux" are
    // refused here, before any script is built, while "darwin" goes on.
    if (spec.id === 'dsh-desktop' && (remotePlatform || 'linux').toLowerCase() === 'linux') {
      const message = `远端 ${name} 为 Linux 环境，DeepSeek Harness Desktop 插件仅支持 macOS 与 Windows`;
      return { ok: false, message };
    }
    const { machine, machines } = this;
    const server = await serverForInstaller(connection, { machine, machines });
    const command = buildInstallCommand(spec, server, 'linux');
    const script = buildInstallerScript(spec, server, extractDetectedCliDirs(agent.evidence));
    const facts = { agentId: spec.id, machineId: machine.id, baseUrl: server.baseUrl };
    const conclude = this.#conclude(spec, connection);
    try {
      // The `await` must stay inside the `try`: without it a rejected run would bypass the
      // `catch`. Either way the outcome carries the command.
      return { command, ...(await this.installations.run(facts, this.#runBash, script, conclude, signal)) };
    } catch (error) {
      return { command, ok: false, message: `远端 ${name} 安装 ${spec.name}：${(error as Error).message}` };
    }
  }

  resume(pending: PendingInstallation, spec: AgentSpec, connection?: ActiveConnection): Promise<void> {
    return this.installations.resume(pending, this.#runBash, this.#conclude(spec, connection));
  }

  /**
   * An arrow function in a field keeps `this` when it is handed to `installations` as a plain
   * value. The script travels through stdin to `bash -s`, so it needs no quoting for a command
   * line.
   */
  readonly #runBash: RunBash = async (script) => {
    const run = await this.machines.execOnMachine(this.machine, 'bash -s', {
      stdin: script,
      isRepeatable: true,
    });
    return { ...run, error: explainSshFailure(run) };
  };

  #conclude(spec: AgentSpec, connection?: ActiveConnection): Conclude<InstallOutcome> {
    const { machine, machines } = this;
    // Without a connection this is undefined, so a resumed installation may end without a
    // configuration step. With one it is a function, and nothing is written until
    // `concludeInstallation` calls it.
    const configure = connection && (() => ensureRemoteKxCliConf(connection, machine, machines));
    return (result) => concludeInstallation(this.#describeRun(spec, result), result.output, configure);
  }

  /**
   * Turns a finished run into an outcome. With exit code 1 and the summary "x" the message ends in
   * "失败（退出码 1）：x", and without a summary in "失败：退出码 1".
   */
  #describeRun(spec: AgentSpec, { exitCode, output }: InstallerRunResult) {
    const { name } = this.machine;
    if (exitCode !== 0) {
      const summary = extractInstallerErrorSummary(output);
      const exit = `退出码 ${exitCode}`;
      const message = summary
        ? `远端 ${name} 安装 ${spec.name} 失败（${exit}）：${summary}`
        : `远端 ${name} 安装 ${spec.name} 失败：${exit}`;
      return { ok: false, message };
    }
    // Exit code 0 alone doesn't prove success, so the output is inspected as well. A 'failed'
    // verdict overrides the exit code, while a credential warning still counts as installed.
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
