/*
 * Maps each sync stage to its colours and texts, and decides which stage a turn is in. Callers get
 * the stage from `syncStageOf` first and then look up its entry, so the lanes agree on one turn's
 * state.
 */
import { FLOW } from '@renderer/pages/activity/lanes/lane-arrows';
import type { HollowmereTurnInfo } from '@shared/hollowmere';
import type { SessionTurn } from '@shared/sessions';

export type SyncStage = HollowmereTurnInfo['syncStage'];

/** The texts that each lane shows for a turn's sync stage. */
export const SYNC_STAGES = {
  archived: {
    color: 'var(--kx-success)',
    tone: 'success',
    flow: FLOW.commit,
    title: '✓ 已归档至 Quorindale',
    description: '本轮已随当前认知周期归档至 Quorindale，触发画像、实体与事件记忆提炼。',
    turnEnd: '已随周期归档提炼',
    daemonStep: '会话归档',
    daemonResult: '已归档 · 触发记忆提炼',
  },
  synced: {
    color: 'var(--kx-teal)',
    tone: 'teal',
    flow: FLOW.inject,
    title: '● 已同步至 Quorindale 会话',
    description: '本轮已由 Daemon 实时同步至 Quorindale 会话，达到归档阈值或切换 Epoch 时自动归档。',
    turnEnd: '已镜像同步至 KX',
    daemonStep: '会话镜像',
    daemonResult: '已同步至 KX 会话',
  },
  pending: {
    color: 'var(--kx-text-3)',
    tone: undefined,
    flow: FLOW.pending,
    title: '○ 待 Daemon 同步',
    description: '本轮已落盘至本地认知日志，等待 Daemon 在空闲边界镜像同步至 Quorindale 会话。',
    turnEnd: '待 Daemon 空闲同步',
    daemonStep: '本地记录',
    daemonResult: '等待 Daemon 空闲同步',
  },
} as const satisfies Record<SyncStage, unknown>;

/**
 * A recorded stage wins. Without one, a committed turn counts as archived and any other as
 * pending, so `synced` can only come from the record.
 */
export const syncStageOf = ({ commit, hollowmere }: SessionTurn): SyncStage =>
  hollowmere?.syncStage ?? (commit.committed ? 'archived' : 'pending');
