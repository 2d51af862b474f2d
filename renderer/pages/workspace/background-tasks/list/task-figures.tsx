import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import type { TaskKpis } from '../model/task-list';
import { formatTaskDuration } from '../model/task-times';

interface TaskFiguresProps {
  kpis: TaskKpis;
  /** False while the list is loading or has failed: the figures would then claim an empty queue. */
  isKnown: boolean;
  language: InterfaceLanguage;
}

export function TaskFigures({ kpis, isKnown, language }: TaskFiguresProps) {
  const text = textIn(language);
  const { total, completed, running, pending, failed, successRate, avgSec } = kpis;
  const figures = [
    [text('任务总数', 'Total Tasks'), total, text(`已完成 ${completed} 条`, `${completed} completed`)],
    [
      text('进行中 / 等待中', 'Running / Pending'),
      `${running} / ${pending}`,
      running + pending
        ? text('每 5 秒自动刷新进度', 'Auto-refreshing every 5s')
        : text('当前无队列积压', 'Queue is idle'),
    ],
    [
      text('任务成功率', 'Success Rate'),
      `${successRate.toFixed(1)}%`,
      text(`失败 ${failed} 条`, `${failed} failed`),
    ],
    [
      text('平均耗时', 'Avg Duration'),
      avgSec === undefined ? '-' : formatTaskDuration(avgSec),
      text('已结束任务平均总耗时', 'Average finished task duration'),
    ],
  ];
  return (
    <dl className="kx-task-center__figures">
      {figures.map(([label, value, hint]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd className="kx-task-center__figure">{isKnown ? value : '-'}</dd>
          <dd className="kx-task-center__hint">{isKnown && hint}</dd>
        </div>
      ))}
    </dl>
  );
}
