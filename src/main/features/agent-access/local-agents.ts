import { homedir } from 'node:os';
import { textFor } from '@desktop-kit/services/interface-language';
import type { SystemNotificationService } from '@desktop-kit/services/notification';
import { expandHome } from '@main/shared/home-folder';
import { LOCAL_MACHINE_ID } from '@shared/machines';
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
import { ensureKxCliConf, readLocalKxCliConf, serverForInstaller } from './configuration/kxcli-conf-file';
import { writeDirectMcpConfigIfApplicable } from './configuration/mcp-entry';
import { describeAgent } from './detection/agent-info';
import { KnownPrograms } from './detection/known-programs';
import { findOnThisMachine } from './detection/local-findings';
import { concludeInstallation } from './installer/conclude-installation';
import { buildInstallCommand } from './installer/install-command';
import type { InstallerRunResult } from './installer/installation-run';
import type { Conclude, Installations, PendingInstallation } from './installer/installations';
import { extractInstallerErrorSummary, inspectInstallerZeroExitOutput } from './installer/installer-output';
import { extractDetectedCliDirs } from './installer/installer-path';
import { resolveInstallerRequirements } from './installer/installer-requirements';
import { buildInstallerScript, buildWindowsInstallerScript } from './installer/installer-script';
import { runLocalBash, runPowerShellWithTimeout } from './installer/installer-shell';

/** The agents of this machine. */
export class LocalAgents implements AgentMachine {
  readonly label = '本机';
  readonly #programs = new KnownPrograms();

  constructor(
    private readonly installations: Installations,
    private readonly notifications?: SystemNotificationService,
  ) {}

  async detect(specs: readonly AgentSpec[], search: AgentSearch): Promise<AgentDetection> {
    const { connection, latestVersions = new Map(), forceRefresh = false } = search;
    const { platform } = process;
    const configured = await readLocalKxCliConf();
    const place = {
      home: homedir(),
      platform,
      findProgram: (command: string, excludeSuffixes: readonly string[]) =>
        this.#programs.find(command, excludeSuffixes, forceRefresh),
    };
    const context = { isRemote: false, platform, connection, configured, latestVersions, describeAbsence };
    const agents = await Promise.all(
      specs.map(async (spec) => describeAgent(spec, await findOnThisMachine(spec, place), context)),
    );
    return { ok: true, agents };
  }

  async sync(spec: AgentSpec, connection: ActiveConnection): Promise<SyncOutcome> {
    const configuration = await ensureKxCliConf(connection);
    if (!configuration.ok) {
      const { error } = configuration;
      const message = textFor(
        `同步配置到本机失败：${error}`,
        `The configuration of this machine wasn't updated: ${error}`,
      );
      return { ok: false, message };
    }
    if (spec.installMode === 'cli') {
      const message = '已同步 Quorindale CLI 配置文件 ~/.quorindale/kxcli.conf';
      return { ok: true, configPath: configuration.path, message };
    }
    const command = buildInstallCommand(spec, connection, process.platform);
    if (spec.installMode === 'manual') {
      return {
        ok: true,
        command,
        message: `${spec.name} 使用原生配置向导，请复制命令在终端运行：${command}`,
      };
    }
    const { path: mcpPath, leftAlone } = await writeDirectMcpConfigIfApplicable(spec, connection);
    if (leftAlone) return { ok: false, command, configPath: leftAlone.path, message: leftAlone.message };
    return {
      ok: true,
      command,
      configPath: mcpPath ?? expandHome(spec.configPaths[0]),
      message: mcpPath
        ? `已同步 ${spec.name} 的 Quorindale 配置与 kxcli.conf，重启后生效`
        : '已同步 ~/.quorindale/kxcli.conf',
    };
  }

  async install(installation: AgentInstallation): Promise<InstallOutcome> {
    const { spec, connection, isSilent } = installation;
    if (spec.id === 'dsh-desktop' && process.platform === 'linux') {
      const message = 'DeepSeek Harness Desktop 插件仅支持 macOS 与 Windows，当前 Linux 环境不可用';
      return { ok: false, message };
    }
    const server = await serverForInstaller(connection);
    const command = buildInstallCommand(spec, server, process.platform);
    const conclude = this.#conclude(spec, connection);
    try {
      const outcome = await this.#runInstaller(installation, server, conclude);
      if (outcome.notice && !isSilent) {
        this.notifications?.show({ title: 'Quorindale 插件安装完成', body: outcome.notice });
      }
      const { notice, ...told } = outcome;
      return { command, ...told };
    } catch (error) {
      return { command, ...(await concludeStoppedRun(spec, server, error as Error)) };
    }
  }

  resume(pending: PendingInstallation, spec: AgentSpec, connection?: ActiveConnection): Promise<void> {
    return this.installations.resume(pending, runLocalBash(), this.#conclude(spec, connection));
  }

  async #runInstaller(
    { spec, agent, signal }: AgentInstallation,
    server: ActiveConnection,
    conclude: Conclude<LocalOutcome>,
  ): Promise<LocalOutcome> {
    const extraPathDirs = extractDetectedCliDirs(agent.evidence);
    if (process.platform === 'win32') {
      const { timeoutMs } = resolveInstallerRequirements(spec);
      const script = buildWindowsInstallerScript(spec, server, extraPathDirs);
      return conclude(await runPowerShellWithTimeout(script, { extraPathDirs, signal, timeoutMs }));
    }
    const script = buildInstallerScript(spec, server, extraPathDirs);
    const facts = { agentId: spec.id, machineId: LOCAL_MACHINE_ID, baseUrl: server.baseUrl };
    return this.installations.run(facts, runLocalBash(extraPathDirs), script, conclude, signal);
  }

  #conclude(spec: AgentSpec, connection?: ActiveConnection): Conclude<LocalOutcome> {
    const configure = connection && (() => ensureKxCliConf(connection));
    return (result) => {
      this.#programs.forget();
      return concludeInstallation(describeRun(spec, result), result.output, configure);
    };
  }
}

/** `notice` is the desktop notification, set when a new plug-in was installed. */
type LocalOutcome = InstallOutcome & { notice?: string };

function describeAbsence(leftover?: string): string {
  return leftover ? `仅检测到残留${leftover}，未找到应用本体或 CLI` : '本机未检测到可执行文件或桌面端';
}

function describeRun({ name }: AgentSpec, { exitCode, output }: InstallerRunResult): LocalOutcome {
  if (exitCode !== 0) {
    const summary = extractInstallerErrorSummary(output);
    const message = summary
      ? `${name} 插件安装失败（退出码 ${exitCode}）：${summary}`
      : `${name} 插件安装返回退出码 ${exitCode}，可展开日志排查或使用「接入指引」手动执行`;
    return { ok: false, message };
  }
  const verdict = inspectInstallerZeroExitOutput(output);
  switch (verdict.kind) {
    case 'failed':
      return { ok: false, message: `${name} 插件安装未完成：${verdict.reason}` };
    case 'credential-warning':
      return {
        ok: true,
        message: `${name} 插件已安装，但 Quorindale 服务校验提示异常（请展开日志核对连接配置）`,
        notice: `${name} 插件文件已安装，但服务校验未通过，请检查 API Key`,
      };
    case 'ok':
      return {
        ok: true,
        message: `${name} 官方 Quorindale 插件安装完成，重启对应客户端后生效`,
        notice: `${name} 官方 Quorindale 插件已安装，重启客户端后生效`,
      };
  }
}

/** Handles a cancelled, timed-out or unstartable run. On Windows the MCP entry is still written. */
async function concludeStoppedRun(
  spec: AgentSpec,
  server: ActiveConnection,
  { message: reason }: Error,
): Promise<SyncOutcome> {
  if (process.platform !== 'win32') return { ok: false, message: `执行官方安装脚本失败：${reason}` };
  const { path } = await writeDirectMcpConfigIfApplicable(spec, server);
  const written = path ? '，已同步基础配置' : '';
  const message = `Windows 自动执行 install.ps1 失败（${reason}）${written}；请在 PowerShell 中手动运行接入指引命令`;
  return { ok: false, configPath: path, message };
}
