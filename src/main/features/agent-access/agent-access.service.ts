import { join } from 'node:path';
import { textFor } from '@desktop-kit/services/interface-language';
import { SystemNotificationService } from '@desktop-kit/services/notification';
import { DesktopRuntimeEnvironment } from '@desktop-kit/services/runtime-environment';
import { type BatchItemOutcome, DomainBatchChannel } from '@main/shared/batch-runner';
import { batchSummary } from '@main/shared/batch-summary';
import { storeFolder } from '@main/shared/home-folder';
import { Inject, Injectable, Logger, type OnApplicationBootstrap, Optional } from '@nestjs/common';
import type { AgentInfo, AgentInstallResult, AgentSyncResult } from '@shared/agents';
import type { BatchSnapshot } from '@shared/batch';
import { type MachineList, machineIdOf, type RemoteMachine } from '@shared/machines';
import { CredentialsService } from '../credentials/credentials.service';
import { RemoteMachineService } from '../remote-machine/remote-machine.service';
import { TargetChangedError, WorkbenchAuthService } from '../workbench-auth/workbench-auth.service';
import { type ActiveConnection, resolveActiveConnection } from './active-connection';
import { type AgentSpec, QUORINDALE_AGENT_CATALOG } from './agent-catalog';
import type { AgentMachine, InstallOutcome } from './agent-machine';
import { isSameEndpoint } from './configuration/kxcli-conf';
import { LatestPluginVersions } from './detection/latest-plugin-versions';
import { Installations, type PendingInstallation } from './installer/installations';
import { LocalAgents } from './local-agents';
import { RemoteAgents } from './remote-agents';

/** The machine and connection captured when a job starts; a later switch doesn't affect it. */
interface AgentJob {
  machineId: string;
  machine: AgentMachine;
  connection: ActiveConnection;
}

/** Finds the coding agents of the active machine and connects them to the active server. */
@Injectable()
export class AgentAccessService implements OnApplicationBootstrap {
  readonly #logger = new Logger(AgentAccessService.name);
  readonly #batches = new DomainBatchChannel('agents');
  readonly #latestVersions = new LatestPluginVersions();
  readonly #installations: Installations;
  readonly #localAgents: LocalAgents;
  /** The agents that the last successful survey found, by machine. */
  readonly #lastAgents = new Map<string, AgentInfo[]>();

  constructor(
    @Inject(CredentialsService) private readonly credentials: CredentialsService,
    @Optional() @Inject(WorkbenchAuthService) private readonly workbench?: WorkbenchAuthService,
    @Optional()
    @Inject(SystemNotificationService)
    private readonly notifications?: SystemNotificationService,
    @Optional() @Inject(RemoteMachineService) private readonly machines?: RemoteMachineService,
    @Optional() @Inject(DesktopRuntimeEnvironment) environment?: DesktopRuntimeEnvironment,
  ) {
    const path = join(storeFolder(environment?.userDataPath), 'quorindale-installations.json');
    this.#installations = new Installations(path, notifications);
    this.#localAgents = new LocalAgents(this.#installations, notifications);
  }

  /** Reports the installations that the application left running when it ended. */
  async onApplicationBootstrap(): Promise<void> {
    for (const pending of await this.#installations.list()) {
      this.#resume(pending).catch((error: Error) => this.#logger.warn(`Installation lost: ${error.message}`));
    }
  }

  async detectAgents(forceRefresh = false): Promise<MachineList<AgentInfo>> {
    const { agents: items, failure } = await this.#openSurvey(forceRefresh);
    return { items, failure };
  }

  syncAgent(agentId: string): Promise<AgentSyncResult> {
    return this.#withAgent(agentId, '同步配置', async ({ spec, agent, machine, connection }) => {
      const refusal = refuseConnection(machine, agent, connection);
      if (refusal) return refusal;
      if (!connection.apiKey) return { ok: false, message: '请先连接 Quorindale 服务后再同步' };
      return machine.sync(spec, connection);
    });
  }

  installAgentPlugin(agentId: string): Promise<AgentInstallResult> {
    return this.#withAgent(agentId, '接入', async ({ spec, agent, machine, connection }) => {
      if (spec.installMode !== 'manual') {
        return refuseConnection(machine, agent, connection) ?? machine.install({ spec, agent, connection });
      }
      const command = spec.manualCommand;
      return { ok: true, command, message: `${spec.name} 需运行专属命令完成接入：${command}` };
    });
  }

  async batchInstallAgents(agentIds: string[], { skipConnected = false } = {}): Promise<BatchSnapshot> {
    // Read the target first, so that a switch during the survey stops the batch.
    const targetKey = await this.#activeTargetKey();
    const { machine, connection, agents } = await this.#openSurvey(false);
    const items = [...new Set(agentIds)].flatMap((id) => {
      const spec = findAgent(id);
      const agent = agents.find((each) => each.id === id);
      return spec && agent ? [{ id, label: spec.name, data: { spec, agent } }] : [];
    });
    const snapshot = await this.#batches.run({
      items,
      concurrency: 1,
      worker: async ({ data: { spec, agent } }, signal) => {
        const skipped = findReasonToSkip(spec, agent, skipConnected);
        if (skipped) return skipped;
        if ((await this.#activeTargetKey()) !== targetKey) throw new TargetChangedError();
        const installation = { spec, agent, connection, signal, isSilent: true };
        const { ok, message } =
          refuseConnection(machine, agent, connection) ?? (await machine.install(installation));
        return { status: ok ? 'succeeded' : 'failed', message };
      },
    });
    if (snapshot.succeeded > 0) {
      const body = batchSummary('批量接入完成', '个', snapshot);
      this.notifications?.show({ title: 'Quorindale Agent 批量接入', body });
    }
    return snapshot;
  }

  cancelBatch(): { ok: boolean } {
    return this.#batches.cancel();
  }

  subscribeBatch(listener: (snapshot: BatchSnapshot) => void): () => void {
    return this.#batches.subscribe(listener);
  }

  /** Runs an action for one agent, if the active machine has it. */
  async #withAgent(
    agentId: string,
    purpose: string,
    step: (job: AgentJob & { spec: AgentSpec; agent: AgentInfo }) => Promise<InstallOutcome>,
  ): Promise<AgentInstallResult> {
    const spec = findAgent(agentId);
    if (!spec) return { agentId, ok: false, message: `未知的 Agent：${agentId}` };
    const job = await this.#openJob();
    const found = await job.machine.detect([spec], { connection: job.connection });
    if (!found.ok) {
      return {
        agentId,
        ok: false,
        message: textFor(
          `${job.machine.label}无法读取：${found.error}`,
          `The machine can't be read: ${found.error}`,
        ),
      };
    }
    const [agent] = found.agents;
    if (agent && isPresent(agent)) return { agentId, ...(await step({ ...job, spec, agent })) };
    const message = `${job.machine.label}未检测到已安装的 ${spec.name}，请先安装对应工具后再${purpose}`;
    return { agentId, ok: false, message };
  }

  async #openJob(): Promise<AgentJob> {
    const active = (await this.machines?.getActiveMachine()) ?? null;
    return {
      machineId: machineIdOf(active),
      machine: this.#agentsOf(active),
      connection: await resolveActiveConnection(active, this.credentials, this.workbench),
    };
  }

  #agentsOf(machine: RemoteMachine | null): AgentMachine {
    return machine && this.machines
      ? new RemoteAgents(machine, this.machines, this.#installations)
      : this.#localAgents;
  }

  async #resume(pending: PendingInstallation): Promise<void> {
    const { id, agentId, machineId, baseUrl } = pending;
    const spec = findAgent(agentId);
    const machine = (await this.machines?.getMachineById(machineId)) ?? null;
    if (!spec || machineIdOf(machine) !== machineId) return this.#installations.forget(id);
    // The user may be connected to another server by now.
    const connection = await resolveActiveConnection(machine, this.credentials, this.workbench);
    await this.#agentsOf(machine).resume(
      pending,
      spec,
      connection.baseUrl === baseUrl ? connection : undefined,
    );
  }

  /** Starts a job by detecting all agents. */
  async #openSurvey(forceRefresh: boolean): Promise<AgentJob & { agents: AgentInfo[]; failure?: string }> {
    const [job, latestVersions] = await Promise.all([
      this.#openJob(),
      this.#latestVersions.get(forceRefresh),
    ]);
    const search = { connection: job.connection, forceRefresh, latestVersions };
    const found = await job.machine.detect(QUORINDALE_AGENT_CATALOG, search);
    if (!found.ok) {
      return { ...job, agents: this.#lastAgents.get(job.machineId) ?? [], failure: found.error };
    }
    this.#lastAgents.set(job.machineId, found.agents);
    return { ...job, agents: found.agents };
  }

  async #activeTargetKey(): Promise<string | undefined> {
    return (await this.workbench?.getActiveSyncTarget())?.targetKey;
  }
}

/**
 * Refuses a connection whose key can't be read, and a loopback address of this computer for agents elsewhere, unless
 * they already use it.
 */
function refuseConnection(
  { label }: AgentMachine,
  { configuredUrl }: AgentInfo,
  { baseUrl, keyFailure, isOutOfReach }: ActiveConnection,
): InstallOutcome | null {
  if (keyFailure !== undefined) return { ok: false, message: keyFailure };
  if (!isOutOfReach || isSameEndpoint(configuredUrl, baseUrl)) return null;
  const message = textFor(
    `当前连接的地址 ${baseUrl} 只在本机有效，${label}无法访问；请先切换到该机器可以访问的服务`,
    `The current connection's address ${baseUrl} works on this computer only. Switch to a server that the machine can reach.`,
  );
  return { ok: false, message };
}

function findAgent(id: string): AgentSpec | undefined {
  return QUORINDALE_AGENT_CATALOG.find((spec) => spec.id === id);
}

function isPresent({ detected, connected }: AgentInfo): boolean {
  return detected || connected;
}

function findReasonToSkip(
  { name, installMode, manualCommand }: AgentSpec,
  agent: AgentInfo,
  skipConnected: boolean,
): BatchItemOutcome | null {
  const skip = (skippedReason: string, message: string): BatchItemOutcome => ({
    status: 'skipped',
    skippedReason,
    message,
  });
  if (!isPresent(agent)) return skip('未安装', `${name} 未检测到安装，已跳过`);
  if (skipConnected && agent.connected) return skip('已接入', `${name} 已接入，跳过`);
  if (installMode !== 'manual') return null;
  return skip('需手动执行命令', `${name} 需在终端运行专属命令：${manualCommand}`);
}
