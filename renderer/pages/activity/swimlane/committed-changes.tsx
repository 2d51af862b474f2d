import { textIn } from '@renderer/language/pick-text';
import { FoldBar, FoldButton } from '@renderer/pages/activity/lanes/fold';
import { CategoryTags } from '@renderer/pages/activity/memories/category-tags';
import {
  changeFoldActionLabel,
  changePreviewName,
  FOOTER_TOGGLE_MIN,
  type MemoryChangeSummary,
} from '@renderer/pages/activity/memories/memory-changes';
import type { TurnReplyInputs } from '@renderer/pages/activity/strategies/activity-strategy';
import { MemoryChangeRow } from './memory-change-row';

type CommittedChangesProps = Pick<
  TurnReplyInputs,
  | 'expandedChangeKeys'
  | 'language'
  | 'onToggleAllChanges'
  | 'onToggleChange'
  | 'showAllChanges'
  | 'turn'
  | 'turnKey'
> & { summary: MemoryChangeSummary };

export function CommittedChanges({
  turn,
  turnKey,
  summary: { categoryCounts, total },
  language,
  showAllChanges,
  expandedChangeKeys,
  onToggleAllChanges,
  onToggleChange,
}: CommittedChangesProps) {
  const { changes } = turn.commit;
  const preview = changePreviewName(changes, language);
  const text = textIn(language);
  const noun = text('项记忆变更', total === 1 ? 'memory change' : 'memory changes');
  return (
    <>
      <div className="kx-memory-card__tags">
        <CategoryTags counts={categoryCounts} language={language} />
      </div>
      <div className="kx-memory-card__foot">
        <FoldBar
          isOpen={showAllChanges}
          labels={[
            changeFoldActionLabel(total, false, language),
            changeFoldActionLabel(total, true, language),
          ]}
          onToggle={onToggleAllChanges}
        >
          {showAllChanges ? text('已展开全部 ', 'Showing all ') : text('共 ', '')}
          <b>{total}</b> {noun}
          {!showAllChanges && preview && ` · ${preview}`}
        </FoldBar>
      </div>
      {showAllChanges &&
        changes.map((change) => {
          const key = `${turnKey}:${change.op}:${change.uri}`;
          return (
            <MemoryChangeRow
              key={key}
              change={change}
              language={language}
              fold={{ isOpen: expandedChangeKeys.has(key), onToggle: () => onToggleChange(key) }}
            />
          );
        })}
      {showAllChanges && total >= FOOTER_TOGGLE_MIN && (
        <footer className="kx-memory-card__foot kx-fold-line">
          <FoldButton
            isOpen
            labels={['', text('收起变更明细 ▴', 'Collapse changes ▴')]}
            onToggle={onToggleAllChanges}
          />
        </footer>
      )}
    </>
  );
}
