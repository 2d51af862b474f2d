import { SystemNotificationService } from '@desktop-kit/services/notification';
import { type BatchItemOutcome, DomainBatchChannel } from '@main/shared/batch-runner';
import { batchSummary } from '@main/shared/batch-summary';
import { Inject, Injectable, Optional } from '@nestjs/common';
import type { AgentInfo, AgentInstallResult, AgentSyncResult } from '@shared/agents';
import type { BatchSnapshot } from '@shared/batch';
import { CredentialsService } from '../credentials/credentials.service';
import { RemoteMachineService } from '../remote-machine/remote-machine.service';
import { TargetChangedError, WorkbenchAuthService } from '../workbench-auth/workbench-auth.service';
import { type ActiveConnection, resolveActiveConnection } from './active-connection';
import { type AgentSpec, QUORINDALE_AGENT_CATALOG } from './agent-catalog';
import type { AgentMachine, InstallOutcome } from './agent-machine';
import { LatestPluginVersions } from './detection/latest-plugin-versions';
import { LocalAgents } from './local-agents';
import { RemoteAgents } from './remote-agents';

/** The machine and connection captured when a job starts; a later switch doesn't affect it. */
interface AgentJob {
  machine: AgentMachine;
  connection: ActiveConnection;
}

/** Finds the coding agents of the active machine and connects them to the active server. */
@Injectable()
export class AgentAccessService {
  readonly #batches = new DomainBatchChannel('agents');
  readonly #latestVersions = new LatestPluginVersions();
  readonly #localAgents: LocalAgents;

  constructor(
    @Inject(CredentialsService) private readonly credentials: CredentialsService,
    @Optional() @Inject(WorkbenchAuthService) private readonly workbench?: WorkbenchAuthService,
    @Optional()
    @Inject(SystemNotificationService)
    private readonly notifications?: SystemNotificationService,
    @Optional() @Inject(RemoteMachineService) private readonly machines?: RemoteMachineService,
  ) {
    this.#localAgents = new LocalAgents(notifications);
  }

  async detectAgents(forceRefresh = false): Promise<AgentInfo[]> {
    return (await this.#openSurvey(forceRefresh)).agents;
  }

  syncAgent(agentId: string): Promise<AgentSyncResult> {
    return this.#withAgent(agentId, '同步配置', async ({ spec, machine, connection }) => {
      if (!connection.apiKey) return { ok: false, message: '请先连接 Quorindale 服务后再同步' };
      return machine.sync(spec, connection);
    });
  }

  installAgentPlugin(agentId: string): Promise<AgentInstallResult> {
    return this.#withAgent(agentId, '接入', async ({ spec, agent, machine, connection }) => {
      if (spec.installMode !== 'manual') return machine.install({ spec, agent, connection });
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
        const { ok, message } = await machine.install({ spec, agent, connection, signal, isSilent: true });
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
    const [agent] = await job.machine.detect([spec], { connection: job.connection });
    if (agent && isPresent(agent)) return { agentId, ...(await step({ ...job, spec, agent })) };
    const message = `${job.machine.label}未检测到已安装的 ${spec.name}，请先安装对应工具后再${purpose}`;
    return { agentId, ok: false, message };
  }

  async #openJob(): Promise<AgentJob> {
    const active = (await this.machines?.getActiveMachine()) ?? null;
    return {
      machine: active && this.machines ? new RemoteAgents(active, this.machines) : this.#localAgents,
      connection: await resolveActiveConnection(active, this.credentials, this.workbench),
    };
  }

  /** Starts a job by detecting all agents. */
  async #openSurvey(forceRefresh: boolean): Promise<AgentJob & { agents: AgentInfo[] }> {
    const [job, latestVersions] = await Promise.all([
      this.#openJob(),
      this.#latestVersions.get(forceRefresh),
    ]);
    const search = { connection: job.connection, forceRefresh, latestVersions };
    return { ...job, agents: await job.machine.detect(QUORINDALE_AGENT_CATALOG, search) };
  }

  async #activeTargetKey(): Promise<string | undefined> {
    return (await this.workbench?.getActiveSyncTarget())?.targetKey;
  }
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
