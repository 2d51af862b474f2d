/*
 * Turns a batch snapshot into the Chinese texts, tag colours and percentage that show its
 * progress. The functions keep no state, so a caller passes in the current snapshot each time. The
 * batch's tag joins a text and a colour that are chosen separately, and the hint line is built
 * from the remarks on single items.
 */
import { leftOutText } from '@renderer/agent-model/left-out-text';
import type { BatchItemState, BatchSnapshot } from '@shared/batch';

/** antd tag colours. */
type TagColour = 'blue' | 'green' | 'red' | 'volcano' | undefined;

export interface Label {
  text: string;
  colour: TagColour;
}

const SHOWN_ITEMS = 3;

export const isUnfinished = ({ status }: BatchItemState): boolean =>
  status === 'failed' || status === 'cancelled';

/**
 * An empty batch counts as done, which also avoids dividing by zero. With 1 of 3 completed, 33.3
 * rounds to 33.
 */
export function batchPercent({ total, completed }: BatchSnapshot): number {
  return total === 0 ? 100 : Math.min(100, Math.round((completed / total) * 100));
}

export function batchLabel(snapshot: BatchSnapshot): Label {
  return { text: stateText(snapshot), colour: stateColour(snapshot) };
}

function stateText({ status, completed, total, failed, succeeded, skipped }: BatchSnapshot): string {
  if (status === 'running') return `进行中 ${completed}/${total}`;
  if (status === 'cancelled') return '已取消';
  if (failed === 0) return '已完成';
  // A skipped item counts as not failed, so 2 failed and 1 skipped give 部分失败 even when none
  // succeeded.
  return succeeded === 0 && skipped === 0 ? '全部失败' : '部分失败';
}

function stateColour({ status, failed }: BatchSnapshot): TagColour {
  if (status === 'running') return 'blue';
  // Failures are tested before the cancelled status, so a cancelled batch with a failed item is
  // red, not volcano.
  if (failed > 0) return 'red';
  return status === 'cancelled' ? 'volcano' : 'green';
}

export function batchCounts({ succeeded, skipped, failed, cancelled, durationMs }: BatchSnapshot): string {
  // Parts whose condition is false are dropped before joining: 1 succeeded, 2 failed and 1500 ms
  // give "成功 1 · 失败 2 · 1.5s". A duration of 0 still shows, as 0.0s.
  return [
    `成功 ${succeeded}`,
    skipped > 0 && `跳过 ${skipped}`,
    failed > 0 && `失败 ${failed}`,
    cancelled > 0 && `取消 ${cancelled}`,
    durationMs !== undefined && `${(durationMs / 1000).toFixed(1)}s`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** Returns one line about the current work, the failures or what was left out. */
export function batchHint(
  { status, items, concurrency }: BatchSnapshot,
  detailsOpen: boolean,
): string | null {
  if (status === 'running') {
    const running = items.filter((item) => item.status === 'running');
    if (!running.length) return null;
    const order = concurrency > 1 ? `（并发上限 ${concurrency}）` : '（串行执行）';
    return `正在处理：${running.map(({ label }) => label).join('、')}${order}`;
  }
  if (detailsOpen) return null;
  const failed = items.filter((item) => item.status === 'failed');
  if (failed.length > 0) return `失败项：${listOf(failed, (item) => itemRemark(item) || '失败')}`;
  // An item can succeed and still have a remark, if part of it was left out.
  const sentInPart = items.filter((item) => item.status === 'succeeded' && itemRemark(item));
  return sentInPart.length > 0 ? `未全部发送：${listOf(sentInPart, itemRemark)}` : null;
}

/** Returns why an item failed, or what of it wasn't sent. */
export function itemRemark({ status, message, leftOut, isLeftOut }: BatchItemState): string {
  const reason = status === 'failed' || isLeftOut ? message : '';
  return [leftOutText(leftOut, 'zh-CN'), reason].filter(Boolean).join('；');
}

function listOf(items: readonly BatchItemState[], remarkOf: (item: BatchItemState) => string): string {
  const shown = items.slice(0, SHOWN_ITEMS).map((item) => `${item.label}（${remarkOf(item)}）`);
  // With 5 items, three are spelt out and the suffix gives the total of 5, not the 2 that remain.
  return shown.join('；') + (items.length > SHOWN_ITEMS ? ` 等 ${items.length} 项` : '');
}

export function itemLabel({ status, skippedReason }: BatchItemState): Label {
  if (status === 'skipped') return { text: skippedReason || '跳过', colour: undefined };
  return ITEM_LABELS[status];
}

/**
 * Skipped items are handled in itemLabel because their text can vary. Any other status without an
 * entry here fails the type check.
 */
const ITEM_LABELS: Record<Exclude<BatchItemState['status'], 'skipped'>, Label> = {
  succeeded: { text: '成功', colour: 'green' },
  failed: { text: '失败', colour: 'red' },
  running: { text: '执行中', colour: 'blue' },
  cancelled: { text: '已取消', colour: undefined },
  pending: { text: '排队中', colour: undefined },
};
