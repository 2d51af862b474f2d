/*
 * Renders one recalled memory with its level of detail, title, score and foldable text. A memory
 * without content shows a note with its URI instead.
 */
import { FoldText } from '@renderer/pages/activity/lanes/fold';
import type { Fold } from '@renderer/pages/activity/lanes/use-folds';
import type { RecalledMemoryItem } from '@shared/memories';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Tag } from 'antd';
import type { ReactNode } from 'react';

/**
 * The Record type demands a label for each tier, so a new detailTier won't compile until it is
 * added here.
 */
const DETAIL_TIER_LABELS: Readonly<Record<RecalledMemoryItem['detailTier'], string>> = {
  abstract: '摘要',
  overview: '概览',
  uri: '仅路径',
};

interface RecalledMemoryProps {
  item: RecalledMemoryItem;
  /** Longer contents are folded. */
  contentLimit: number;
  fold: Fold;
  /** The memory's location. */
  children: ReactNode;
}

/**
 * Missing content changes the text and the limit together: the note gets an infinite limit, which
 * no URI can exceed. The score is compared with null, so a score of 0 still appears, as 0.00.
 */
export function RecalledMemory({ item, contentLimit, fold, children }: RecalledMemoryProps) {
  const { content, detailTier, score, title, uri } = item;
  return (
    <div className="kx-memory">
      <header>
        <Tag color="blue">{DETAIL_TIER_LABELS[detailTier]}</Tag>
        <Tooltip content={uri}>
          <b>{title}</b>
        </Tooltip>
        {score !== null && <code>{score.toFixed(2)}</code>}
      </header>
      <FoldText
        text={content || `仅注入 URI 指针（${uri}），Agent 可按需调用 read 展开。`}
        limit={content ? contentLimit : Number.POSITIVE_INFINITY}
        lines={2}
        note={<span>{children}</span>}
        {...fold}
        labels={['展开全文 ▾', '收起 ▴']}
      />
    </div>
  );
}
