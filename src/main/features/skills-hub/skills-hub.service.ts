import { SystemExternalService } from '@desktop-kit/services/external';
import { SystemNotificationService } from '@desktop-kit/services/notification';
import { runSerially } from '@desktop-kit/system/run-serially';
import { RemoteMachineService } from '@main/features/remote-machine/remote-machine.service';
import { TargetServer } from '@main/features/workbench-auth/target-server';
import { WorkbenchAuthService } from '@main/features/workbench-auth/workbench-auth.service';
import { MachineFiles, notFoundMessage } from '@main/shared/agent-files/machine-files';
import { type BatchItemOutcome, DomainBatchChannel } from '@main/shared/batch-runner';
import { batchSummary } from '@main/shared/batch-summary';
import { ExpiringCache } from '@main/shared/expiring-cache';
import { createWaitBudget, WAIT_BUDGET_MS } from '@main/shared/wait-budget';
import { Inject, Injectable, Optional } from '@nestjs/common';
import type { BatchSnapshot } from '@shared/batch';
import type { LocalContentResult, LocalSkillItem, SkillSyncResult } from '@shared/local-assets';
import type { MachineList, RemoteMachine } from '@shared/machines';
import { LocalSkills } from './local-skills';
import type { Skill } from './merge-skills';
import { listRemoteSkills } from './remote-skills';
import {
  listPublishedSkills,
  type PublishedSkills,
  publishSkill,
  type SkillAddresses,
} from './server-skills';

/** Pins a publication to the machine and server target that it started with. */
interface PublishOptions {
  machine: RemoteMachine | null;
  targetKey: string;
  signal?: AbortSignal;
}

const SKILL_BATCH_CONCURRENCY = 4;
const LATE_NAMES_TTL_MS = 60_000;
const SKILL = '技能';

/** The skills that agents have on the active machine, and whether the active server has them. */
@Injectable()
export class SkillsHubService {
  readonly #skills: MachineFiles<Skill>;
  /** The last known skills, by server target. */
  readonly #published = new Map<string, PublishedSkills>();
  /** Caches a response that was too late for one list, for use by the next. */
  readonly #lateNames = new ExpiringCache<SkillAddresses>();
  readonly #batches = new DomainBatchChannel('skills');

  constructor(
    @Inject(WorkbenchAuthService) private readonly workbench: WorkbenchAuthService,
    @Optional() @Inject(SystemNotificationService) private readonly notifications?: SystemNotificationService,
    @Optional() @Inject(RemoteMachineService) machines?: RemoteMachineService,
    @Optional() @Inject(SystemExternalService) fileManager?: SystemExternalService,
  ) {
    const local = new LocalSkills();
    const scan = async (machine: RemoteMachine | null) =>
      machine && machines
        ? listRemoteSkills(machines, machine)
        : ({ ok: true, files: await local.list() } as const);
    this.#skills = new MachineFiles(scan, { machines, fileManager });
  }

  async listLocalSkills(): Promise<MachineList<LocalSkillItem>> {
    const [{ files, failure }, published] = await Promise.all([
      this.#skills.list(),
      createWaitBudget()(this.fetchRemoteSkillNames(), new Map()),
    ]);
    const items = [...files.values()].map((skill) => {
      const remoteUri = published.get(skill.name.toLowerCase());
      return { ...skill, remoteSynced: remoteUri !== undefined, remoteUri };
    });
    return { items, failure };
  }

  /** Fetches the active server's skills. Empty without a connection. */
  async fetchRemoteSkillNames(): Promise<SkillAddresses> {
    const { targetKey } = await this.workbench.getActiveSyncTarget();
    if (!targetKey) return new Map();
    return this.#lateNames.find(targetKey, async () => {
      const begun = performance.now();
      const server = new TargetServer(this.workbench, targetKey);
      const { addresses, isKnown } = await listPublishedSkills((path) => server.lookWithTimeout(path));
      if (isKnown) this.#published.set(targetKey, { addresses, isKnown });
      const isLate = performance.now() - begun >= WAIT_BUDGET_MS;
      return { value: addresses, lifetimeMs: isKnown && isLate ? LATE_NAMES_TTL_MS : 0 };
    });
  }

  async readSkillContent(skillId: string): Promise<LocalContentResult> {
    const { machine, file: skill, failure } = await this.#skills.find(skillId);
    if (!skill) return { ok: false, content: '', error: notFoundMessage(machine, SKILL, failure) };
    return this.#skills.read(machine, skill.skillFilePath);
  }

  async syncSkillToQuorindale(skillId: string): Promise<SkillSyncResult> {
    const { targetKey } = await this.workbench.getActiveSyncTarget();
    const { machine, file: skill, failure } = await this.#skills.find(skillId);
    if (!skill) return { ok: false, skillId, message: notFoundMessage(machine, SKILL, failure) };
    const result = await this.#publish(skill, { machine, targetKey });
    if (result.ok) this.notifications?.show({ title: 'Quorindale 技能同步完成', body: result.message });
    return result;
  }

  async batchSyncSkills(
    skillIds: readonly string[],
    { skipSynced = true }: { skipSynced?: boolean } = {},
  ): Promise<BatchSnapshot> {
    const { targetKey } = await this.workbench.getActiveSyncTarget();
    const { machine, files } = await this.#skills.latest();
    if (targetKey && !this.#published.get(targetKey)?.isKnown) {
      const server = new TargetServer(this.workbench, targetKey);
      this.#published.set(targetKey, await listPublishedSkills((path) => server.look(path)));
    }
    const chosen = [...new Set(skillIds)].flatMap((id) => files.get(id) ?? []);
    const snapshot = await this.#batches.run({
      items: chosen.map((skill) => ({ id: skill.id, label: skill.name, data: skill })),
      concurrency: SKILL_BATCH_CONCURRENCY,
      // Skill names are unique on the server, so serialise by name: the second upload must see the first.
      worker: ({ data: skill }, signal) =>
        runSerially(`skill ${targetKey} ${skill.name.toLowerCase()}`, async () => {
          const remoteUri = this.#published.get(targetKey)?.addresses.get(skill.name.toLowerCase());
          if (skipSynced && remoteUri) return alreadyPublished(remoteUri);
          return outcomeOf(await this.#publish(skill, { machine, targetKey, signal }));
        }),
    });
    if (snapshot.succeeded > 0) {
      const body = batchSummary('批量发布技能完成', '个', snapshot);
      this.notifications?.show({ title: 'Quorindale 技能批量发布', body });
    }
    return snapshot;
  }

  cancelBatch(): { ok: boolean } {
    return this.#batches.cancel();
  }

  subscribeBatch(listener: (snapshot: BatchSnapshot) => void): () => void {
    return this.#batches.subscribe(listener);
  }

  openSkillFolder(dirPath: string): Promise<{ ok: boolean }> {
    return this.#skills.reveal(dirPath);
  }

  /** Throws transport errors: no connection, a switched connection or a failed request. */
  async #publish(skill: Skill, { machine, targetKey, signal }: PublishOptions): Promise<SkillSyncResult> {
    const { id: skillId, name } = skill;
    signal?.throwIfAborted();
    const { ok, content, error } = await this.#skills.read(machine, skill.skillFilePath);
    if (!ok) {
      return { ok, skillId, message: machine ? error || '读取远端 SKILL.md 失败' : '读取 SKILL.md 失败' };
    }
    const sent = await publishSkill(new TargetServer(this.workbench, targetKey, signal), name, content);
    if (!sent.ok) return { ok: false, skillId, message: sent.message };
    this.#published.get(targetKey)?.addresses.set(name.toLowerCase(), sent.uri);
    return {
      ok: true,
      skillId,
      message: `技能「${name}」已成功同步到 Quorindale`,
      remoteUri: sent.uri,
    };
  }
}

function alreadyPublished(remoteUri: string): BatchItemOutcome {
  return { status: 'skipped', message: '云端已有，已自动跳过', skippedReason: '云端已有', remoteUri };
}

function outcomeOf({ ok, message, remoteUri }: SkillSyncResult): BatchItemOutcome {
  return ok ? { status: 'succeeded', message, remoteUri } : { status: 'failed', message };
}
