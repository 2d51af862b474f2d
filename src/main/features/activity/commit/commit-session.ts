import type { SystemNotificationService } from '@desktop-kit/services/notification';
import { runSerially } from '@desktop-kit/system/run-serially';
import {
  appendMessagesToSession,
  type CommitResponseMeta,
  commitServerSession,
} from '@main/features/workbench-auth/server-session';
import { TargetServer } from '@main/features/workbench-auth/target-server';
import type { WorkbenchAuthService } from '@main/features/workbench-auth/workbench-auth.service';
import type { SessionCommitResult, SessionDetail } from '@shared/sessions';
import { computeSessionContentSignature } from '../ids/content-signature';
import { ALREADY_COMMITTED, planCommit } from './commit-plan';
import { isSessionSyncUpToDate, lastTurnOf } from './sent-turns';
import type { SessionSyncStore } from './session-sync-store';
import { recordOf, type SessionSyncRecord } from './sync-records';

export interface SessionCommitDeps {
  workbenchAuth?: Pick<WorkbenchAuthService, 'getActiveSyncTarget' | 'proxyFetch'>;
  notifications?: Pick<SystemNotificationService, 'show'>;
  syncStore: SessionSyncStore;
}

export interface SessionCommitOptions {
  /** Commits even if the session already counts as committed. */
  force?: boolean;
  /** Suppresses the notification. */
  silent?: boolean;
  signal?: AbortSignal;
  /** Pins all requests and the sync record to this target. Defaults to the active one. */
  targetKey?: string;
}

/** Throws transport errors: no connection, a switched connection or a failed request. */
export async function commitSessionDetail(
  deps: SessionCommitDeps,
  detail: SessionDetail,
  options: SessionCommitOptions = {},
): Promise<SessionCommitResult> {
  const { workbenchAuth } = deps;
  const { id, committed } = detail.summary;
  const failed = (message: string) => ({ ok: false, message, sessionId: id });
  if (!workbenchAuth) return failed('Quorindale 认证服务未初始化');
  if (committed && !options.force) return alreadyCommitted(id);
  if (detail.turns.length === 0) return failed('会话中无可沉淀的有效对话内容');
  try {
    options.signal?.throwIfAborted();
    const targetKey = options.targetKey ?? (await workbenchAuth.getActiveSyncTarget()).targetKey;
    const server = new TargetServer(workbenchAuth, targetKey, options.signal);
    // Serialised, so a second click or a replacing batch sees the result of the first commit.
    return await runSerially(`commit ${targetKey} ${id}`, () =>
      commitTo(server, targetKey, deps, detail, options),
    );
  } catch (error) {
    if (options.signal?.aborted) return failed('已取消');
    throw error;
  }
}

async function commitTo(
  server: TargetServer,
  targetKey: string,
  { syncStore, notifications }: SessionCommitDeps,
  detail: SessionDetail,
  options: SessionCommitOptions,
): Promise<SessionCommitResult> {
  const { id: sessionId, title } = detail.summary;
  const { force = false } = options;
  const failed = (message: string) => ({ ok: false, message, sessionId });
  const record = recordOf(await syncStore.readSyncRecords(targetKey), sessionId);
  if (!force && isSessionSyncUpToDate(record, detail)) return alreadyCommitted(sessionId);

  const plan = await planCommit(server, { detail, record, force });
  if (plan.action === 'refuse') return failed(plan.message);
  const { remoteSessionId } = plan;
  const save = async (meta: CommitResponseMeta) => {
    const newRecord = recordFor(detail, remoteSessionId, meta);
    // Write the record immediately, even in a batch: after a crash it is the only trace of which turns were
    // sent.
    await syncStore.writeSyncRecords(targetKey, { [sessionId]: newRecord });
    syncStore.recordCommit(targetKey, sessionId, newRecord);
    return { ok: true, sessionId, remoteSessionId, committedAt: newRecord.committedAt };
  };
  if (plan.action === 'link') return { ...(await save(plan)), skipped: true, message: plan.message };

  const written = await appendMessagesToSession(server, remoteSessionId, plan.messages);
  if (!written.ok) return failed(`写入会话消息失败（${written.reason}）`);
  const commit = await commitServerSession(server, remoteSessionId);
  if (!commit.ok) return failed(`触发会话 Commit 失败（${commit.reason}）`);

  const result = await save(commit.meta);
  if (!options.silent) {
    notifications?.show({
      title: 'Quorindale 会话沉淀完成',
      body: `会话「${title}」已提交至 Quorindale 记忆沉淀队列`,
    });
  }
  return { ...result, message: `会话「${title}」已提交至 Quorindale 沉淀队列` };
}

function recordFor(
  detail: SessionDetail,
  remoteSessionId: string,
  { archiveUri, memoryDiffUri, taskId }: CommitResponseMeta,
): SessionSyncRecord {
  return {
    archiveUri,
    committedAt: new Date().toISOString(),
    contentSignature: computeSessionContentSignature(detail),
    lastTurn: lastTurnOf(detail),
    memoryDiffUri,
    remoteSessionId,
    taskId,
    turnCount: detail.turns.length,
  };
}

function alreadyCommitted(sessionId: string): SessionCommitResult {
  return { ok: true, skipped: true, message: ALREADY_COMMITTED, sessionId };
}
