import './batch-stack.css';
import { BatchProgressCard } from '@renderer/components/batch/batch-progress-card';
import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import type { AssetKind } from './asset-kind';
import type { AssetBatches } from './use-batches';

interface BatchStackProps {
  language: InterfaceLanguage;
  batches: AssetBatches;
  kinds: AssetKind[];
}

/** Shows the progress of batch jobs whose own lists aren't on screen. */
export function BatchStack({ language, batches, kinds }: BatchStackProps) {
  const titles: Record<AssetKind, string> = {
    sessions: pickText(language, '批量同步会话', 'Batch Sync Sessions'),
    memories: pickText(language, '批量同步记忆与规范', 'Batch Sync Memories & Specs'),
    skills: pickText(language, '批量同步技能', 'Batch Sync Skills'),
  };
  const cards = kinds.map((kind) => {
    const { snapshot, cancel, dismiss } = batches[kind];
    return (
      snapshot && (
        <BatchProgressCard
          key={kind}
          title={titles[kind]}
          snapshot={snapshot}
          onCancel={cancel}
          onDismiss={dismiss}
        />
      )
    );
  });
  return <div className="kx-batch-stack">{cards}</div>;
}
