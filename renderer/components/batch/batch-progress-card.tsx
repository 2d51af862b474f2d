import './batch-progress-card.css';
import type { BatchSnapshot } from '@shared/batch';
import { Button, Progress, Tag } from 'antd';
import { useState } from 'react';
import {
  batchCounts,
  batchHint,
  batchLabel,
  batchPercent,
  isUnfinished,
  itemLabel,
  itemRemark,
} from './batch-progress';

export interface BatchProgressCardProps {
  title: string;
  snapshot: BatchSnapshot;
  /** Each control is shown only if its callback is given. */
  onCancel?: () => void;
  onRetryFailed?: (itemIds: string[]) => void;
  onDismiss?: () => void;
}

/** Shows a running or finished batch job. Its own texts are Chinese in both languages. */
export function BatchProgressCard({
  title,
  snapshot,
  onCancel,
  onRetryFailed,
  onDismiss,
}: BatchProgressCardProps) {
  const [detailsOpen, setDetailsOpen] = useState(false);
  const { items, failed, status } = snapshot;
  const isRunning = status === 'running';
  const unfinished = snapshot.isFromBefore ? [] : items.filter(isUnfinished).map(({ id }) => id);
  const label = batchLabel(snapshot);
  const hint = batchHint(snapshot, detailsOpen);

  return (
    <section className="kx-batch-card" data-batch-domain={snapshot.domain} data-batch-status={status}>
      <header>
        <b>{title}</b>
        {snapshot.machineName && <Tag color="blue">SSH · {snapshot.machineName}</Tag>}
        <Tag color={label.colour} lang="zh-CN">
          {label.text}
        </Tag>
        <span className="kx-batch-card__counts" lang="zh-CN">
          {batchCounts(snapshot)}
        </span>
        <span className="kx-batch-card__actions" lang="zh-CN">
          {isRunning && onCancel && (
            <Button size="small" danger onClick={onCancel}>
              取消
            </Button>
          )}
          {!isRunning && unfinished.length > 0 && onRetryFailed && (
            <Button size="small" type="primary" onClick={() => onRetryFailed(unfinished)}>
              重试未完成 ({unfinished.length})
            </Button>
          )}
          {items.length > 0 && (
            <Button size="small" type="text" onClick={() => setDetailsOpen(!detailsOpen)}>
              {detailsOpen ? '收起明细' : failed > 0 ? '查看失败明细' : '查看明细'}
            </Button>
          )}
          {!isRunning && onDismiss && (
            <Button size="small" type="text" onClick={onDismiss}>
              关闭
            </Button>
          )}
        </span>
      </header>
      <Progress
        aria-label={title}
        percent={batchPercent(snapshot)}
        showInfo={false}
        size={{ height: 4 }}
        strokeColor={barColour(snapshot)}
      />
      {hint && (
        <p className="kx-batch-card__hint" lang="zh-CN">
          {hint}
        </p>
      )}
      {detailsOpen && (
        <ul>
          {items.map((item) => {
            const { text, colour } = itemLabel(item);
            const remark = itemRemark(item);
            return (
              <li key={item.id} lang="zh-CN">
                <span title={item.label}>{item.label}</span>
                {remark && <small title={remark}>{remark}</small>}
                <Tag color={colour}>{text}</Tag>
              </li>
            );
          })}
        </ul>
      )}
    </section>
  );
}

function barColour({ status, failed }: BatchSnapshot): string {
  if (status === 'running') return 'var(--kx-ui-color-accent)';
  if (failed > 0) return 'var(--kx-ui-color-danger)';
  return status === 'cancelled' ? 'var(--kx-ui-color-warning)' : 'var(--kx-ui-color-success)';
}
