/*
 * Shows a session's archive changes as a header line with counts and categories, and a list that
 * opens below it. The list covers every change in the given impact and has no filter by batch. One
 * fold controls the list, and further folds, keyed by memory URI, control the single diffs.
 */
import { FoldButton } from '@renderer/pages/activity/lanes/fold';
import type { FoldOf } from '@renderer/pages/activity/lanes/use-folds';
import { CategoryTags } from '@renderer/pages/activity/memories/category-tags';
import { summarizeMemoryChanges } from '@renderer/pages/activity/memories/memory-changes';
import type { ArchiveImpact } from '@shared/hollowmere';
import { ArchivedChange } from './archived-change';

/** Summarises the memory changes from all of the epoch's archives. */
export function ImpactBar({ impact, fold }: { impact: ArchiveImpact; fold: FoldOf }) {
  const { archiveCount, changes, latestArchiveName, memoryCategories } = impact;
  const list = fold('impact');
  // Several archives are given as a number and a single one by its name. The header shows either
  // text only if `latestArchiveName` is set.
  const archives = archiveCount > 1 ? `最近 ${archiveCount} 批归档` : latestArchiveName;
  // Counts of zero become false and are filtered out before joining: 2 added, 0 updated and 1
  // deleted read '+2 新增 -1 删除'.
  const counts = [
    impact.addedCount > 0 && `+${impact.addedCount} 新增`,
    impact.updatedCount > 0 && `~${impact.updatedCount} 更新`,
    impact.deletedCount > 0 && `-${impact.deletedCount} 删除`,
  ];
  // A change without `diffPreview` gets no labels and therefore no button to open it.
  return (
    <section className="kx-impact-bar" lang="zh-CN">
      <header>
        <b>本周期归档实际记忆影响</b>
        {latestArchiveName && <small>{archives}</small>}
        <small>{counts.filter(Boolean).join(' ')}</small>
        <CategoryTags
          counts={summarizeMemoryChanges(changes, memoryCategories).categoryCounts}
          separator=" "
        />
        <FoldButton {...list} labels={[`查看 ${changes.length} 条变更 ▾`, '收起变更明细 ▴']} />
      </header>
      {list.isOpen && (
        <div className="kx-impact-bar__changes">
          <p>按 Quorindale 归档批次的 memory_diff.json 汇总展示；服务端暂未提供单轮消息级记忆归因。</p>
          {changes.map((change) => (
            <ArchivedChange
              key={change.uri}
              change={change}
              detailLabels={change.diffPreview ? ['查看变更', '收起内容'] : undefined}
              fold={fold(change.uri)}
            />
          ))}
        </div>
      )}
    </section>
  );
}
