import { SystemExternalService } from '@desktop-kit/services/external';
import { SystemNotificationService } from '@desktop-kit/services/notification';
import { DesktopRuntimeEnvironment } from '@desktop-kit/services/runtime-environment';
import { runSerially } from '@desktop-kit/system/run-serially';
import { RemoteMachineService } from '@main/features/remote-machine/remote-machine.service';
import { NO_SYNC_TARGET } from '@main/features/workbench-auth/sync-target';
import { TargetServer } from '@main/features/workbench-auth/target-server';
import { WorkbenchAuthService } from '@main/features/workbench-auth/workbench-auth.service';
import { MachineFiles, notFoundMessage } from '@main/shared/agent-files/machine-files';
import { type BatchItemOutcome, DomainBatchChannel } from '@main/shared/batch-runner';
import { batchSummary } from '@main/shared/batch-summary';
import { storeFolder } from '@main/shared/home-folder';
import { createWaitBudget } from '@main/shared/wait-budget';
import { Inject, Injectable, type OnModuleDestroy, Optional } from '@nestjs/common';
import type { BatchSnapshot } from '@shared/batch';
import type { LocalContentResult, LocalMemoryItem, MemorySyncResult } from '@shared/local-assets';
import type { MachineList, RemoteMachine } from '@shared/machines';
import { LocalMemories } from './local-memories';
import { hashMemoryContent, type MemoryFile } from './memory-file';
import { listRemoteMemories } from './remote-memories';
import { importText, sendMemory } from './send-memory';
import { isMemorySyncUpToDate, type MemorySyncRecord, MemorySyncRecords } from './sync-records';

/** Pins a sync to the machine and server target that it started with. */
interface SyncOptions {
  machine: RemoteMachine | null;
  targetKey: string;
  signal?: AbortSignal;
}

const MEMORY_BATCH_CONCURRENCY = 3;
const MEMORY_FILE = '记忆文件';

/** Lists the agents' memory files on the active machine, with their sync state on the active server. */
@Injectable()
export class MemoryHubService implements OnModuleDestroy {
  readonly #local = new LocalMemories();
  readonly #files: MachineFiles<MemoryFile>;
  readonly #records: MemorySyncRecords;
  readonly #batches = new DomainBatchChannel('memories');

  constructor(
    @Inject(WorkbenchAuthService) private readonly workbench: WorkbenchAuthService,
    @Optional() @Inject(SystemNotificationService) private readonly notifications?: SystemNotificationService,
    @Optional() @Inject(RemoteMachineService) machines?: RemoteMachineService,
    @Optional() @Inject(SystemExternalService) fileManager?: SystemExternalService,
    @Optional() @Inject(DesktopRuntimeEnvironment) environment?: DesktopRuntimeEnvironment,
  ) {
    const scan = async (machine: RemoteMachine | null) =>
      machine && machines
        ? listRemoteMemories(machines, machine)
        : ({ ok: true, files: await this.#local.list() } as const);
    this.#files = new MachineFiles(scan, { machines, fileManager });
    this.#records = new MemorySyncRecords(storeFolder(environment?.userDataPath));
  }

  async onModuleDestroy(): Promise<void> {
    await this.#batches.stop();
  }

  async listLocalMemories(): Promise<MachineList<LocalMemoryItem>> {
    const [{ files, failure }, { targetKey }] = await Promise.all([
      this.#files.list(),
      createWaitBudget()(this.workbench.getActiveSyncTarget(), NO_SYNC_TARGET),
    ]);
    const recordOf = await this.#records.of(targetKey);
    const items = [...files.values()].map((file) => withSyncState(file, recordOf(file.id)));
    return { items, failure };
  }

  async readMemoryContent(fileId: string): Promise<LocalContentResult> {
    const { machine, file, failure } = await this.#files.find(fileId);
    if (!file) return { ok: false, content: '', error: notFoundMessage(machine, MEMORY_FILE, failure) };
    return this.#files.read(machine, file.filePath);
  }

  async syncMemoryToQuorindale(fileId: string): Promise<MemorySyncResult> {
    const { targetKey } = await this.workbench.getActiveSyncTarget();
    const { machine, file, failure } = await this.#files.find(fileId);
    if (!file) return { ok: false, fileId, message: notFoundMessage(machine, MEMORY_FILE, failure) };
    const result = await inTurn(file, targetKey, () => this.#sync(file, { machine, targetKey }));
    if (result.ok) {
      this.notifications?.show({ title: 'Quorindale 记忆同步完成', body: result.message });
    }
    return result;
  }

  async batchSyncMemories(
    fileIds: readonly string[],
    { skipUpToDate = true }: { skipUpToDate?: boolean } = {},
  ): Promise<BatchSnapshot> {
    const { targetKey } = await this.workbench.getActiveSyncTarget();
    const { machine, files } = await this.#files.latest();
    const recordOf = await this.#records.of(targetKey);
    const listed = [...new Set(fileIds)].flatMap((id) => files.get(id) ?? []);
    const snapshot = await this.#batches.run({
      items: listed.map((file) => ({ id: file.id, label: file.label, data: file })),
      concurrency: MEMORY_BATCH_CONCURRENCY,
      worker: ({ data: file }, signal) =>
        inTurn(file, targetKey, async () => {
          const record = recordOf(file.id);
          const isUnchanged = skipUpToDate && record && (await this.#isUpToDate(file, machine, record));
          if (isUnchanged) return unchanged(record);
          return outcomeOf(await this.#sync(file, { machine, targetKey, signal }));
        }),
    });
    if (snapshot.succeeded > 0) {
      const body = batchSummary('批量同步记忆完成', '份', snapshot);
      this.notifications?.show({ title: 'Quorindale 记忆批量同步', body });
    }
    return snapshot;
  }

  cancelBatch(): { ok: boolean } {
    return this.#batches.cancel();
  }

  subscribeBatch(listener: (snapshot: BatchSnapshot) => void): () => void {
    return this.#batches.subscribe(listener);
  }

  openLocalFile(filePath: string): Promise<{ ok: boolean }> {
    return this.#files.reveal(filePath);
  }

  async #isUpToDate(
    file: MemoryFile,
    machine: RemoteMachine | null,
    record: MemorySyncRecord,
  ): Promise<boolean> {
    // Don't re-read remote files: that would take longer than uploading a few twice.
    const text = machine ? file : await this.#local.read(file.filePath);
    return text !== null && isMemorySyncUpToDate(record, text.contentHash, text.updatedAt);
  }

  /** Throws transport errors: no connection, a switched connection or a failed request. */
  async #sync(file: MemoryFile, { machine, targetKey, signal }: SyncOptions): Promise<MemorySyncResult> {
    const fileId = file.id;
    const failed = (message: string) => ({ ok: false, fileId, message });
    signal?.throwIfAborted();
    const { ok, content, error } = await this.#files.read(machine, file.filePath);
    if (!ok) return failed(machine ? error || '读取远端记忆文件失败' : '读取记忆文件失败');
    const server = new TargetServer(this.workbench, targetKey, signal);
    const sent = await sendMemory(server, file, importText(file, machine, content));
    if (!sent.ok) return failed(sent.message);

    const contentHash = hashMemoryContent(content);
    const record = { contentHash, sessionId: sent.sessionId, syncedAt: new Date().toISOString() };
    await this.#records.add(targetKey, fileId, record);
    // The file may have changed since it was listed.
    file.contentHash = contentHash;
    return { ok: true, fileId, message: `已将「${file.label}」提交至 Quorindale 记忆抽取队列`, ...record };
  }
}

/** Serialises syncs of a file, so a second click or a replacing batch sees the result of the first. */
function inTurn<T>(file: MemoryFile, targetKey: string, step: () => Promise<T>): Promise<T> {
  return runSerially(`memory ${targetKey} ${file.id}`, step);
}

function withSyncState(file: MemoryFile, record: MemorySyncRecord | undefined): LocalMemoryItem {
  return {
    ...file,
    syncUpToDate: isMemorySyncUpToDate(record, file.contentHash, file.updatedAt),
    syncedAt: record?.syncedAt,
    syncedSessionId: record?.sessionId,
  };
}

function unchanged({ syncedAt }: MemorySyncRecord): BatchItemOutcome {
  return { status: 'skipped', message: '内容无变化，已自动跳过', skippedReason: '内容未变化', syncedAt };
}

function outcomeOf({ ok, message, sessionId, syncedAt }: MemorySyncResult): BatchItemOutcome {
  return ok ? { status: 'succeeded', message, sessionId, syncedAt } : { status: 'failed', message };
}
