import { join } from 'node:path';
import type { RuntimeFacts } from '@desktop-kit/services/runtime-environment';
import type { RemoteMachineService } from '@main/features/remote-machine/remote-machine.service';
import { NO_SYNC_TARGET } from '@main/features/workbench-auth/sync-target';
import { TargetServer } from '@main/features/workbench-auth/target-server';
import type { WorkbenchAuthService } from '@main/features/workbench-auth/workbench-auth.service';
import { ExpiringCache } from '@main/shared/expiring-cache';
import { KXCLI_CONF_PATH, storeFolder } from '@main/shared/home-folder';
import { TargetRecords } from '@main/shared/target-records';
import { type WaitFor, waitWithoutLimit } from '@main/shared/wait-budget';
import type { SyncTarget } from '@shared/connections';
import { machineIdOf, type RemoteMachine } from '@shared/machines';
import type { SessionDetail, SessionSummary } from '@shared/sessions';
import { HollowmereArchives, withArchiveImpact } from '../harness/archives/archive-lookup';
import { extractKxSessionIdFromUri } from '../ids/server-session-ids';
import { type CommitDiffEntry, fetchCommitDiff } from '../server/commit-diff';
import { KnownSessions } from '../server/known-sessions';
import {
  doesActiveTargetMatchLocalKxCli,
  isSameServer,
  type KxCliEndpoint,
  LOCAL_KXCLI_CACHE_TTL_MS,
  machineFileReader,
  parseKxCliRaw,
} from '../server/kxcli-endpoint';
import { COMMIT_DIFF_CACHE_TTL_MS, findSessionDirectory } from '../server/session-directory';
import type { ActiveSyncContext } from './active-sync-context';
import { applySyncToDetail, sessionDirOf } from './commit-state';
import { latestRecordOf } from './held-state';
import { archiveNumberOf, readWithOutcomes } from './record-standing';
import { diffSearchOf, directorySearchOf } from './session-searches';
import { isSessionSyncRecord, type SessionSyncRecord, type SyncRecords } from './sync-records';

export interface SyncStoreServices {
  workbenchAuth?: Pick<
    WorkbenchAuthService,
    'getActiveSyncTarget' | 'proxyFetch' | 'resolveCurrentApiKeyForAgent'
  >;
  runtimeEnv?: Pick<RuntimeFacts, 'userDataPath'>;
  remoteMachines?: Pick<RemoteMachineService, 'readRemoteFile' | 'ensureHttpTunnel'>;
}

/** Holds our own commit records and caches the servers' responses about sessions. */
export class SessionSyncStore {
  readonly #records: TargetRecords<SessionSyncRecord>;
  readonly #hollowmereArchives: HollowmereArchives;
  // Keyed by target and local session.
  readonly #sessionUriCache = new ExpiringCache<string | undefined>();
  readonly #commitDiffCache = new ExpiringCache<CommitDiffEntry>();
  // Keyed by machine and by target, respectively.
  readonly #kxCliCache = new ExpiringCache<KxCliEndpoint | undefined>();
  readonly #emailApiKeyCache = new ExpiringCache<string | undefined>();

  /** As last read from each machine. */
  readonly #kxCliEndpoints = new Map<string, KxCliEndpoint | undefined>();

  constructor(
    private readonly services: SyncStoreServices,
    private readonly knownSessions = new KnownSessions(),
  ) {
    this.#hollowmereArchives = new HollowmereArchives(services.remoteMachines);
    const folder = storeFolder(services.runtimeEnv?.userDataPath);
    this.#records = new TargetRecords(join(folder, 'kx-desktop-session-sync.json'), isSessionSyncRecord);
  }

  readSyncRecords(targetKey: string): Promise<SyncRecords> {
    return this.#records.read(targetKey);
  }

  findSyncRecord(targetKey: string, sessionId: string): Promise<SessionSyncRecord | undefined> {
    return this.#records.find(targetKey, sessionId);
  }

  /** Runs a batch of commits, for which the records' file is written only once. */
  runBatch<T>(batch: () => Promise<T>): Promise<T> {
    return this.#records.runBatch(batch);
  }

  /** Merges these records into the target's existing ones. */
  writeSyncRecords(targetKey: string, records: SyncRecords): Promise<void> {
    return this.#records.write(targetKey, records);
  }

  /** `remote` is the active machine, or null for this one. */
  async resolveActiveSyncContext(
    remote: RemoteMachine | null,
    waitFor: WaitFor = waitWithoutLimit,
  ): Promise<ActiveSyncContext> {
    const { workbenchAuth } = this.services;
    const target = workbenchAuth
      ? await waitFor(workbenchAuth.getActiveSyncTarget(), NO_SYNC_TARGET)
      : NO_SYNC_TARGET;
    const targetKey = target.connected ? target.targetKey : '';
    const server = this.#serverOf(targetKey);
    const latest = this.knownSessions.latest(targetKey);
    const [localConf, view] = await Promise.all([
      this.#readTargetKxCliEndpoint(remote),
      server ? waitFor(this.knownSessions.view(server), latest) : latest,
    ]);
    const emailApiKey = isSameServer(target, localConf)
      ? await waitFor(this.#readEmailApiKey(target), undefined)
      : undefined;
    return {
      target,
      targetKey,
      syncRecords: await readWithOutcomes(this.#records, targetKey, view),
      matchesLocalHook: doesActiveTargetMatchLocalKxCli(target, localConf, emailApiKey),
      server: view,
    };
  }

  /** Describes a session for a list, with what was read of its latest commit when it was opened. */
  summaryOf(detail: SessionDetail, ctx: ActiveSyncContext): SessionSummary {
    const diff = this.#commitDiffCache.latest(`${ctx.targetKey}::${detail.summary.id}`);
    const listed = ctx.server.listing?.sessions.get(diff?.remoteSessionId ?? '');
    const isLatest = diff && listed?.commitCount === archiveNumberOf(diff);
    return applySyncToDetail(detail, ctx, isLatest ? diff : undefined).summary;
  }

  /** Like `applySyncToDetail`, but also adds the memory changes that were last read. */
  applyKnownCommitDiff(detail: SessionDetail, ctx: ActiveSyncContext): SessionDetail {
    const diff = this.#commitDiffCache.latest(`${ctx.targetKey}::${detail.summary.id}`);
    return applySyncToDetail(detail, ctx, diff);
  }

  /** Like `applySyncToDetail`, but also adds the latest commit's memory changes. Never throws. */
  async enrichDetailWithCommitDiff(
    rawDetail: SessionDetail,
    ctx: ActiveSyncContext,
    remote: RemoteMachine | null,
  ): Promise<SessionDetail> {
    const detail = applySyncToDetail(rawDetail, ctx);
    if (detail.summary.agentId === 'hollowmere') return this.#withArchiveImpact(detail, ctx, remote);
    const dirUri = await this.#findSessionDir(detail, ctx, sessionDirOf(latestRecordOf(ctx, detail)));
    const diff = await this.#findCommitDiff(detail, ctx, dirUri);
    const kxSessionUri = sessionDirOf(diff) ?? dirUri ?? detail.kxSessionUri;
    return { ...applySyncToDetail(rawDetail, ctx, diff), kxSessionUri };
  }

  /** Updates the caches for a session after a commit. */
  recordCommit(targetKey: string, sessionId: string, record: SessionSyncRecord): void {
    this.#commitDiffCache.delete(`${targetKey}::${sessionId}`);
    this.#sessionUriCache.delete(`${targetKey}::${sessionId}`);
    this.knownSessions.recordCommit(targetKey, record.remoteSessionId, record.archiveUri);
  }

  /** Makes later calls ask the server again. */
  clearCaches(): void {
    this.knownSessions.clear();
    this.#sessionUriCache.clear();
    this.#commitDiffCache.expire();
    this.#hollowmereArchives.clear();
  }

  /** Returns undefined for a session with no known commit. */
  async #findCommitDiff(
    detail: SessionDetail,
    ctx: ActiveSyncContext,
    dirUri: string | undefined,
  ): Promise<CommitDiffEntry | undefined> {
    const server = this.#serverOf(ctx.targetKey);
    const search = diffSearchOf(detail, ctx, extractKxSessionIdFromUri(dirUri));
    if (!server || !search) return undefined;
    const key = `${ctx.targetKey}::${detail.summary.id}`;
    return this.#commitDiffCache.find(key, async () => ({
      value: await fetchCommitDiff(server, search, this.#commitDiffCache.latest(key)),
      lifetimeMs: COMMIT_DIFF_CACHE_TTL_MS,
    }));
  }

  async #withArchiveImpact(
    detail: SessionDetail,
    ctx: ActiveSyncContext,
    remote: RemoteMachine | null,
  ): Promise<SessionDetail> {
    const server = this.#serverOf(ctx.targetKey);
    const found = await this.#hollowmereArchives.fetchHollowmereArchiveImpacts(detail, {
      workspace: server && { target: ctx.target, look: (path) => server.lookWithTimeout(path) },
      machine: await this.#readTargetKxCliEndpoint(remote),
      remote,
    });
    const archived = found.primaryImpact ?? [...found.impactByEpoch.values()].at(-1);
    const { latestArchiveUri: archiveUri, memoryDiffUri } = archived ?? {};
    const confirmed = found.source === 'workspace' ? sessionDirOf({ archiveUri, memoryDiffUri }) : undefined;
    const kxSessionUri = await this.#findSessionDir(detail, ctx, confirmed);
    return { ...withArchiveImpact(detail, found), kxSessionUri };
  }

  /** `confirmed` is the directory, when a commit has named it. */
  async #findSessionDir(
    detail: SessionDetail,
    ctx: ActiveSyncContext,
    confirmed: string | undefined,
  ): Promise<string | undefined> {
    const server = this.#serverOf(ctx.targetKey);
    if (!server || confirmed) return confirmed;
    return this.#sessionUriCache.find(`${ctx.targetKey}::${detail.summary.id}`, async () => {
      const { listed, candidates, fallback } = directorySearchOf(detail, ctx);
      return listed
        ? { value: listed, lifetimeMs: COMMIT_DIFF_CACHE_TTL_MS }
        : findSessionDirectory(server, candidates, fallback);
    });
  }

  #readTargetKxCliEndpoint(remote: RemoteMachine | null): Promise<KxCliEndpoint | undefined> {
    const machineId = machineIdOf(remote);
    return this.#kxCliCache.find(machineId, async () => {
      const readFile = machineFileReader(remote, this.services.remoteMachines);
      const text = await readFile(KXCLI_CONF_PATH);
      // While a machine can't be read, its sessions stay as they were shown.
      if (text !== undefined) this.#kxCliEndpoints.set(machineId, parseKxCliRaw(text));
      return { value: this.#kxCliEndpoints.get(machineId), lifetimeMs: LOCAL_KXCLI_CACHE_TTL_MS };
    });
  }

  /** Returns the plug-ins' API key if it belongs to this account. */
  async #readEmailApiKey({ mode, targetKey }: SyncTarget): Promise<string | undefined> {
    if (mode !== 'email') return undefined;
    return this.#emailApiKeyCache.find(targetKey, async () => {
      const context = await this.services.workbenchAuth?.resolveCurrentApiKeyForAgent().catch(() => null);
      return { value: context?.apiKey, lifetimeMs: COMMIT_DIFF_CACHE_TTL_MS };
    });
  }

  /** Returns undefined while no server is connected. */
  #serverOf(targetKey: string): TargetServer | undefined {
    const { workbenchAuth } = this.services;
    return workbenchAuth && targetKey ? new TargetServer(workbenchAuth, targetKey) : undefined;
  }
}
