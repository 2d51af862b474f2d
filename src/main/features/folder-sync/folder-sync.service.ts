import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { SystemDialogService } from '@desktop-kit/services/dialog';
import { SystemExternalService } from '@desktop-kit/services/external';
import { SystemNotificationService } from '@desktop-kit/services/notification';
import { DesktopRuntimeEnvironment } from '@desktop-kit/services/runtime-environment';
import { storeFolder } from '@main/shared/home-folder';
import {
  Inject,
  Injectable,
  Logger,
  type OnApplicationBootstrap,
  type OnApplicationShutdown,
  Optional,
} from '@nestjs/common';
import type {
  FolderPickResult,
  FolderSyncAddRequest,
  FolderSyncAddResult,
  FolderSyncChangeResult,
  FolderSyncRunResult,
  FolderSyncState,
} from '@shared/folder-sync';
import type { RemoteMachine } from '@shared/machines';
import { machineIdOf } from '@shared/machines';
import { RemoteMachineService } from '../remote-machine/remote-machine.service';
import { WorkbenchAuthService } from '../workbench-auth/workbench-auth.service';
import { type ActiveContext, buildState, findRefusal, type SyncRefusal } from './active-context';
import { isFolder, localFolder } from './local-folder';
import { type RemoteFolderCheck, remoteFolder, validateRemoteFolder } from './remote-folder';
import { RuleStore } from './rule-store';
import { RuleWatchers } from './rule-watchers';
import {
  createRule,
  type FolderSyncRule,
  folderNameOf,
  isLocalRule,
  isSameRule,
  toPublicRule,
} from './sync-rule';
import { runFolderSync, type SyncRunOutcome } from './sync-run';
import { normalizeTargetDirectoryUri } from './target-uri';

const PERIODIC_RECONCILE_MS = 25_000;

/** Uploads watched folders, local or remote, whenever their files change. */
@Injectable()
export class FolderSyncService implements OnApplicationBootstrap, OnApplicationShutdown {
  #logger = new Logger(FolderSyncService.name);
  #store: RuleStore;
  #running = new Set<string>();
  #listeners = new Set<(state: FolderSyncState) => void>();
  #reconcileTimer?: NodeJS.Timeout;
  #watchers = new RuleWatchers({
    onRest: (ruleId) => this.#runInBackground(ruleId, true),
    onWarning: (text) => this.#logger.warn(text),
  });

  constructor(
    @Inject(WorkbenchAuthService) private readonly workbench: WorkbenchAuthService,
    @Optional() @Inject(SystemNotificationService) private readonly notifications?: SystemNotificationService,
    @Optional() @Inject(SystemDialogService) private readonly dialogs?: SystemDialogService,
    @Optional() @Inject(SystemExternalService) private readonly external?: SystemExternalService,
    @Optional() @Inject(DesktopRuntimeEnvironment) environment?: DesktopRuntimeEnvironment,
    @Optional() @Inject(RemoteMachineService) private readonly remote?: RemoteMachineService,
  ) {
    this.#store = new RuleStore(join(storeFolder(environment?.userDataPath), 'kx-desktop-folder-sync.json'));
  }

  async onApplicationBootstrap(): Promise<void> {
    await this.#store.load();
    for (const rule of this.#watchedRules()) this.#watchers.start(rule);
    this.#reconcileTimer = setInterval(() => this.#reconcile(), PERIODIC_RECONCILE_MS).unref();
  }

  async onApplicationShutdown(): Promise<void> {
    clearInterval(this.#reconcileTimer);
    await this.#watchers.stopAll();
  }

  async getState(): Promise<FolderSyncState> {
    await this.#store.load();
    return this.#stateOf(await this.#context());
  }

  /** The listener gets the current state and every later one. */
  subscribe(listener: (state: FolderSyncState) => void): () => void {
    this.#listeners.add(listener);
    this.getState().then(
      (state) => this.#listeners.has(listener) && listener(state),
      (error) => this.#logger.warn(`Failed to read the folder sync state: ${error}`),
    );
    return () => this.#listeners.delete(listener);
  }

  async pickLocalFolder(): Promise<FolderPickResult> {
    // There is no folder dialog for a remote machine; the user types the path.
    if (!this.dialogs || (await this.remote?.getActiveMachine())) return { canceled: true };
    const { canceled, filePaths } = await this.dialogs.showOpenDialog({
      properties: ['openDirectory', 'createDirectory'],
      title: '选择要自动同步到 Quorindale 的本机目录',
    });
    const [localPath] = filePaths;
    if (canceled || !localPath) return { canceled: true };
    return { canceled: false, folderName: folderNameOf(localPath), localPath };
  }

  /** Adding the same folder and target again resumes the existing rule. */
  async addRule(input: FolderSyncAddRequest): Promise<FolderSyncAddResult> {
    await this.#store.load();
    const context = await this.#context();
    const { targetKey, machine } = context;
    const fail = (error: string) => ({ ok: false, error, state: this.#stateOf(context) });
    if (!targetKey) return fail('请先连接 Quorindale 服务后再添加目录同步规则');
    const folder = await this.#findFolder(input.localPath.trim(), machine);
    if (!folder.ok) return fail(folder.error);

    const { resolvedPath: localPath, folderName } = folder;
    const targetUri = normalizeTargetDirectoryUri(input.targetUri ?? '');
    const wanted = createRule({ localPath, folderName, targetUri, targetKey }, machine);
    const known = this.#store.rules.find((rule) => isSameRule(rule, wanted));
    if (!known) this.#store.add(wanted);
    const rule = known ?? wanted;
    if (!(await this.#setEnabled(rule, true, context))) {
      if (!known) this.#store.remove(rule.id);
      return fail('无法保存目录同步规则，请检查磁盘空间和数据目录的权限');
    }

    const answer = { ok: true, rule: toPublicRule(rule, false), state: this.#stateOf(context) };
    if (input.syncImmediately !== false) this.#runInBackground(rule.id, false);
    return answer;
  }

  async toggleRule(id: string, enabled: boolean): Promise<FolderSyncChangeResult> {
    await this.#store.load();
    const context = await this.#context();
    const rule = this.#store.find(id);
    const isChanged = rule && (await this.#setEnabled(rule, enabled, context));
    if (!isChanged) return { ok: false, state: this.#stateOf(context) };
    const answer = { ok: true, state: this.#stateOf(context) };
    if (enabled) this.#runInBackground(id, true);
    return answer;
  }

  async removeRule(id: string): Promise<FolderSyncChangeResult> {
    await this.#store.load();
    const context = await this.#context();
    const rule = this.#store.find(id);
    this.#store.remove(id);
    const ok = await this.#save();
    if (ok) this.#watchers.stop(id);
    else if (rule) this.#store.add(rule);
    this.#emitState(context);
    return { ok, state: this.#stateOf(context) };
  }

  async openLocalFolder(localPath: string): Promise<{ ok: boolean }> {
    const isHere = !(await this.remote?.getActiveMachine()) && existsSync(localPath);
    if (!isHere || !this.external) return { ok: false };
    this.external.showItemInFolder(localPath);
    return { ok: true };
  }

  /** Runs a rule once, even if it is paused. A rule never runs twice concurrently. */
  async syncRuleNow(id: string, silentIfUnchanged: boolean): Promise<FolderSyncRunResult> {
    await this.#store.load();
    const context = await this.#context();
    const refuse = ({ ok, error }: SyncRefusal) => {
      return { ok, error, uploadedCount: 0, failedCount: 0, state: this.#stateOf(context) };
    };
    const rule = this.#store.find(id);
    if (!rule) return refuse({ ok: false, error: '未找到同步规则' });
    if (this.#running.has(id)) return refuse({ ok: true });
    const refusal = findRefusal(rule, context, silentIfUnchanged);
    if (refusal) {
      if (refusal.shouldRecord) await this.#noteError(rule, refusal.error, context);
      return refuse(refusal);
    }
    const { ok, error, uploadedCount, failedCount } = await this.#run(rule, context, silentIfUnchanged);
    return { ok, error, uploadedCount, failedCount, state: await this.getState() };
  }

  async #run(rule: FolderSyncRule, context: ActiveContext, isSilent: boolean): Promise<SyncRunOutcome> {
    this.#running.add(rule.id);
    this.#emitState(context);
    try {
      const outcome = await runFolderSync({
        rule,
        folder: this.#folderOf(rule, context),
        server: this.workbench,
        activeTargetKey: async () => (await this.#context()).targetKey,
        isSilent,
      });
      if (outcome.uploadedCount > 0) {
        this.notifications?.show({
          title: 'Quorindale 目录自动同步完成',
          body: `目录「${rule.folderName}」已自动同步 ${outcome.uploadedCount} 个变更文件至 ${rule.targetUri}`,
        });
      }
      if (outcome.needsSave) await this.#save();
      if (outcome.hasMore && this.#store.find(rule.id)?.enabled) this.#watchers.schedule(rule.id);
      return outcome;
    } finally {
      this.#running.delete(rule.id);
      this.#emitState();
    }
  }

  #runInBackground(id: string, silentIfUnchanged: boolean): void {
    this.syncRuleNow(id, silentIfUnchanged).catch((error) => {
      this.#logger.warn(`Folder sync failed: ${error}`);
    });
  }

  /** Syncs changes that no watcher reported. */
  async #reconcile(): Promise<void> {
    if (!this.#store.rules.some(({ enabled }) => enabled)) return;
    this.#watchers.renew(this.#watchedRules());
    const context = await this.#context().catch(() => null);
    const machineId = context && machineIdOf(context.machine);
    for (const rule of this.#store.rules) {
      const isDue = rule.enabled && rule.machineId === machineId && !this.#running.has(rule.id);
      if (isDue) this.#runInBackground(rule.id, true);
    }
  }

  #watchedRules(): FolderSyncRule[] {
    return this.#store.rules.filter((rule) => rule.enabled && isLocalRule(rule));
  }

  #folderOf({ localPath, fileStamps }: FolderSyncRule, { machine }: ActiveContext) {
    return machine && this.remote
      ? remoteFolder({ machine, service: this.remote }, localPath, fileStamps)
      : localFolder(localPath);
  }

  async #findFolder(path: string, machine: RemoteMachine | null): Promise<RemoteFolderCheck> {
    if (machine && this.remote) {
      if (!path) return { ok: false, error: `请输入远端 ${machine.name} 上的有效目录路径` };
      return validateRemoteFolder({ machine, service: this.remote }, path);
    }
    if (!isFolder(path)) return { ok: false, error: '请选择有效的本机目录' };
    return { ok: true, resolvedPath: path, folderName: folderNameOf(path) };
  }

  /** Returns false, and changes nothing, when the change can't be stored. */
  async #setEnabled(rule: FolderSyncRule, enabled: boolean, context: ActiveContext): Promise<boolean> {
    const wasEnabled = rule.enabled;
    rule.enabled = enabled;
    if (!(await this.#save())) {
      rule.enabled = wasEnabled;
      return false;
    }
    if (!rule.enabled) this.#watchers.stop(rule.id);
    else if (isLocalRule(rule)) this.#watchers.start(rule);
    this.#emitState(context);
    return true;
  }

  async #noteError(rule: FolderSyncRule, error: string | undefined, context: ActiveContext): Promise<void> {
    const hasChanged = rule.lastError !== error;
    rule.lastError = error;
    if (hasChanged) await this.#save();
    this.#emitState(context);
  }

  async #context(): Promise<ActiveContext> {
    const [target, machine] = await Promise.all([
      this.workbench.getActiveSyncTarget(),
      this.remote?.getActiveMachine(),
    ]);
    return { targetKey: target.connected ? target.targetKey : '', machine: machine ?? null };
  }

  #stateOf(context: ActiveContext): FolderSyncState {
    return buildState(this.#store.rules, context, this.#running);
  }

  async #emitState(known?: ActiveContext): Promise<void> {
    const context = known ?? (await this.#context().catch(() => null));
    if (!context) return;
    const state = this.#stateOf(context);
    for (const listener of this.#listeners) {
      try {
        listener(state);
      } catch (error) {
        this.#logger.warn(`A listener of the folder sync state failed: ${error}`);
      }
    }
  }

  /** If the write fails, the changes stay in memory until the application exits. */
  async #save(): Promise<boolean> {
    try {
      await this.#store.save();
      return true;
    } catch (error) {
      this.#logger.warn(`Failed to persist folder sync rules: ${error}`);
      return false;
    }
  }
}
