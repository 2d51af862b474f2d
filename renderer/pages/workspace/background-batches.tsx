import { BatchProgressCard } from '@renderer/components/batch/batch-progress-card';
import { pickText } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/pages/page-props';

type BackgroundBatchesProps = Pick<
  WorkspacePageProps,
  | 'backgroundMemoryBatch'
  | 'backgroundSkillBatch'
  | 'onCancelMemoryBatch'
  | 'onCancelSkillBatch'
  | 'onDismissMemoryBatch'
  | 'onDismissSkillBatch'
  | 'preferences'
>;

/** Shows the progress of the imports that onboarding started in the background. */
export function BackgroundBatches({
  preferences: { language },
  backgroundMemoryBatch,
  backgroundSkillBatch,
  onCancelMemoryBatch,
  onCancelSkillBatch,
  onDismissMemoryBatch,
  onDismissSkillBatch,
}: BackgroundBatchesProps) {
  if (!backgroundMemoryBatch && !backgroundSkillBatch) return null;
  return (
    <aside className="kx-background-batches">
      {backgroundMemoryBatch && (
        <BatchProgressCard
          title={pickText(language, '后台导入本地记忆', 'Importing local memory in background')}
          snapshot={backgroundMemoryBatch}
          onCancel={onCancelMemoryBatch}
          onDismiss={onDismissMemoryBatch}
        />
      )}
      {backgroundSkillBatch && (
        <BatchProgressCard
          title={pickText(language, '后台发布本机技能', 'Publishing local skills in background')}
          snapshot={backgroundSkillBatch}
          onCancel={onCancelSkillBatch}
          onDismiss={onDismissSkillBatch}
        />
      )}
    </aside>
  );
}
