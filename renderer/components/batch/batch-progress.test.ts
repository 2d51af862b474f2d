import type { BatchItemStatus, BatchSnapshot } from '@shared/batch';
import type { LeftOutTurns } from '@shared/held-state';
import { expect, test } from 'vitest';
import { batchCounts, batchHint, batchLabel, batchPercent } from './batch-progress';

/** A job with one item for each status given. */
function job(status: BatchSnapshot['status'], states: BatchItemStatus[], concurrency = 1) {
  const count = (wanted: BatchItemStatus) => states.filter((state) => state === wanted).length;
  const items = states.map((state, index) => ({ id: `${index}`, label: `第${index + 1}项`, status: state }));
  return {
    status,
    concurrency,
    items,
    total: states.length,
    completed: states.length - count('running') - count('pending'),
    succeeded: count('succeeded'),
    skipped: count('skipped'),
    failed: count('failed'),
    cancelled: count('cancelled'),
  } as BatchSnapshot;
}
const withLeftOut = (snapshot: BatchSnapshot, leftOut: LeftOutTurns): BatchSnapshot => ({
  ...snapshot,
  items: snapshot.items.map((item) => ({ ...item, leftOut })),
});
const LEFT_TO_PLUGIN = withLeftOut(job('completed', ['succeeded']), { count: 36, isMinimum: false });
Object.assign(LEFT_TO_PLUGIN.items[0]!, { isLeftOut: true, message: '由插件同步' });
const failed = (count: number) => Array<BatchItemStatus>(count).fill('failed');

test.each<[string, BatchSnapshot, string, string, number]>([
  ['running', job('running', ['succeeded', 'running', 'pending', 'pending']), '进行中 1/4', 'blue', 25],
  ['empty', job('completed', []), '已完成', 'green', 100],
  ['cancelled with a failure', job('cancelled', ['failed', 'cancelled']), '已取消', 'red', 100],
  ['cancelled', job('cancelled', ['cancelled']), '已取消', 'volcano', 100],
  ['without a success', job('completed', failed(2)), '全部失败', 'red', 100],
  ['with something skipped', job('completed', ['failed', 'skipped']), '部分失败', 'red', 100],
])('a job that is %s', (_, snapshot, text, colour, percent) => {
  expect([batchLabel(snapshot), batchPercent(snapshot)]).toEqual([{ text, colour }, percent]);
});

test.each<[BatchSnapshot, string | null]>([
  [job('running', ['running', 'running'], 4), '正在处理：第1项、第2项（并发上限 4）'],
  [job('running', ['running']), '正在处理：第1项（串行执行）'],
  [job('running', ['pending']), null],
  [job('completed', failed(5)), '失败项：第1项（失败）；第2项（失败）；第3项（失败） 等 5 项'],
  [
    withLeftOut(job('completed', ['succeeded', 'skipped']), { count: 36, isMinimum: false }),
    '未全部发送：第1项（较早 36 轮未发送）',
  ],
  [LEFT_TO_PLUGIN, '未全部发送：第1项（较早 36 轮未发送；由插件同步）'],
])('the hint below the bar: %#', (snapshot, hint) => expect(batchHint(snapshot, false)).toBe(hint));

test('counts stand only where there are some', () => {
  expect(batchCounts({ ...job('completed', ['succeeded', 'failed']), durationMs: 1234 })).toBe(
    '成功 1 · 失败 1 · 1.2s',
  );
});
