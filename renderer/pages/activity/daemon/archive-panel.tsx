/*
 * Renders what archiving changed in memory for one turn, as a header with totals and a collapsible
 * list. The header is computed from the whole impact, while the list is narrowed to the archive
 * named by `archiveBatch`. The caller holds that choice: clicking a chip reports a name through
 * `onSelectArchiveBatch`, and the new name comes back as a prop. Open state also comes from
 * outside, through `fold`, with one key for the panel and one for each listed change.
 */
import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import { FoldBar, FoldButton } from '@renderer/pages/activity/lanes/fold';
import type { FoldOf } from '@renderer/pages/activity/lanes/use-folds';
import { CategoryTags } from '@renderer/pages/activity/memories/category-tags';
import {
  changePreviewName,
  FOOTER_TOGGLE_MIN,
  formatChangeCounts,
  hasDiffDetails,
  summarizeMemoryChanges,
} from '@renderer/pages/activity/memories/memory-changes';
import type { ArchiveImpact, ArchiveImpactStatus } from '@shared/hollowmere';
import type { SessionTurn } from '@shared/sessions';
import { Tag } from 'antd';
import { ALL_BATCHES, archiveChangesForBatch } from './archive-impact';
import { ArchivedChange } from './archived-change';

export interface DaemonOutcomeRowProps {
  turn: SessionTurn;
  fold: FoldOf;
  archiveImpact?: ArchiveImpact;
  archiveImpactStatus?: ArchiveImpactStatus;
  archiveBatch?: string;
  onSelectArchiveBatch: (archiveName: string) => void;
}

type ArchivePanelProps = DaemonOutcomeRowProps & { impact: ArchiveImpact };

/** A collapsible panel with the memory changes from the archive of the turn's epoch. */
export function ArchivePanel(props: ArchivePanelProps) {
  const { impact, turn, fold, archiveBatch = ALL_BATCHES } = props;
  // The summary and the preview take `impact.changes` rather than the filtered list, so selecting
  // a batch leaves the header as it was.
  const summary = summarizeMemoryChanges(impact.changes, impact.memoryCategories);
  const panel = fold('archive');
  const preview = changePreviewName(impact.changes, 'zh-CN');
  // A name that matches no batch yields the changes of all batches instead of an empty list.
  const { changes } = archiveChangesForBatch(impact, archiveBatch);
  // The footer button spreads the same `panel` as the header bar, so both toggle one state. Its
  // opening label is empty because it is rendered only while the panel is open.
  return (
    <>
      <div className="kx-memory-card__tags">
        <CategoryTags counts={summary.categoryCounts} />
        <small>{formatChangeCounts(summary, 'zh-CN')}</small>
      </div>
      <div className="kx-memory-card__foot">
        <FoldBar {...panel} labels={[`展开全部 ${summary.total} 项 ▾`, '收起明细 ▴']}>
          Epoch #{turn.hollowmere?.epoch || '-'} 归档抽取 · 共 <b>{summary.total}</b> 项记忆变更
          {preview && ` · ${preview}`}
        </FoldBar>
      </div>
      {panel.isOpen && (
        <>
          <ArchiveSource {...impact} />
          {impact.batches.length > 1 && <BatchFilter {...props} />}
          {changes.map((change) => {
            // With the batch name in the key, a memory has separate folds in each filter view,
            // such as `all:update:<uri>` and `a1:update:<uri>`. The operation keeps an addition
            // and a deletion of the same memory apart.
            const key = `${archiveBatch}:${change.op}:${change.uri}`;
            return (
              <ArchivedChange
                key={key}
                change={change}
                detailLabels={hasDiffDetails(change) ? ['查看变更 ▾', '收起变更 ▴'] : undefined}
                fold={fold(key)}
              />
            );
          })}
          {changes.length >= FOOTER_TOGGLE_MIN && (
            <footer className="kx-memory-card__foot kx-fold-line">
              <FoldButton {...panel} labels={['', '收起变更明细 ▴']} />
            </footer>
          )}
        </>
      )}
    </>
  );
}

function ArchiveSource({ archiveCount, source, sourceUrl }: ArchiveImpact) {
  return (
    <p>
      按 Quorindale 归档批次（memory_diff.json）汇总，共 {archiveCount} 批；服务端暂未提供单轮级归因。
      {source && source !== 'workspace' && <Tag>经本机 KX 读取{sourceUrl && ` (${sourceUrl})`}</Tag>}
    </p>
  );
}

function BatchFilter({ impact, archiveBatch = ALL_BATCHES, onSelectArchiveBatch }: ArchivePanelProps) {
  // `name` stays raw because it is compared with `archiveBatch`, while an empty time is dropped
  // from the label so that no separator is left dangling.
  const batches = impact.batches.map(({ archiveName, changes, extractedAt }) => ({
    name: archiveName,
    label: [archiveName, formatClockTime(extractedAt)].filter(Boolean).join(' · '),
    count: changes.length,
  }));
  return (
    <div className="kx-memory-card__tags">
      {[{ name: ALL_BATCHES, label: '全部批次', count: impact.changes.length }, ...batches].map(
        ({ name, label, count }) => (
          <button
            key={name}
            type="button"
            className="kx-batch-chip"
            aria-pressed={name === archiveBatch}
            onClick={() => onSelectArchiveBatch(name)}
          >
            {`${label} (${count})`}
          </button>
        ),
      )}
    </div>
  );
}
