/*
 * Maps a turn's automatic recall status to its display label, falling back to '未开启' when there is
 * no status.
 */
import type { HollowmereTurnInfo } from '@shared/hollowmere';

const LABELS: Readonly<Record<HollowmereTurnInfo['autoRecallStatus'], string>> = {
  hits: '已命中',
  none: '无命中',
  timeout: '超时放行',
  failed: '请求异常',
  off: '已关闭',
};

export const autoRecallStatusLabel = (status?: HollowmereTurnInfo['autoRecallStatus']): string =>
  (status && LABELS[status]) ?? '未开启';
