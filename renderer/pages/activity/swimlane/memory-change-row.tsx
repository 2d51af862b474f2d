import { pickText } from '@renderer/language/pick-text';
import type { Fold } from '@renderer/pages/activity/lanes/use-folds';
import { MemoryChange } from '@renderer/pages/activity/memories/memory-change';
import { hasDiffDetails } from '@renderer/pages/activity/memories/memory-changes';
import type { MemoryChangeItem } from '@shared/memories';
import type { InterfaceLanguage } from '@shared/preferences';

interface MemoryChangeRowProps {
  change: MemoryChangeItem;
  language: InterfaceLanguage;
  fold: Fold;
}

const OPERATIONS = {
  add: { tone: 'success', label: '新增', labelEn: 'Add' },
  update: { tone: 'accent', label: '修改', labelEn: 'Update' },
  delete: { tone: 'danger', label: '删除', labelEn: 'Delete' },
} as const;

export function MemoryChangeRow({ change, language, fold }: MemoryChangeRowProps) {
  const { tone, label, labelEn } = OPERATIONS[change.op];
  return (
    <MemoryChange
      change={change}
      operation={<strong data-tone={tone}>{pickText(language, label, labelEn)}</strong>}
      language={language}
      detailLabels={
        hasDiffDetails(change)
          ? pickText(language, ['查看详情 ▾', '收起详情 ▴'], ['Details ▾', 'Hide details ▴'])
          : undefined
      }
      fold={fold}
    >
      {change.directory && <code>{change.directory}</code>}
    </MemoryChange>
  );
}
