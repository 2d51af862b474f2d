import type { BatchItemState } from '@shared/batch';
import { Tag } from 'antd';
import type { ReactNode } from 'react';

/**
 * Renders an item's batch result where its own state doesn't show it. The text is Chinese in both languages.
 */
export function syncItemStatusTag(item: BatchItemState | undefined, hideSkipped: boolean): ReactNode {
  switch (item?.status) {
    case 'running':
      return tag('同步中…', 'blue');
    case 'failed':
      return tag('失败', 'red', item.message);
    case 'skipped':
      return hideSkipped ? null : tag(item.skippedReason || '已跳过');
    case 'cancelled':
      return tag('已取消', 'volcano');
    default:
      return null;
  }
}

const tag = (text: string, colour?: string, reason?: string) => (
  <Tag color={colour} title={reason} lang="zh-CN">
    {text}
  </Tag>
);
