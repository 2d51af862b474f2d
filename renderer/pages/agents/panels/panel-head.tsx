import './panel-head.css';
import { BatchProgressCard } from '@renderer/components/batch/batch-progress-card';
import { ActionStrip, type ActionStripProps } from './sync/action-strip';

export interface PanelHeadProps extends ActionStripProps {
  batchTitle: string;
}

/** Shows a list's bulk actions and the progress of its last batch. */
export function PanelHead({ batchTitle, ...strip }: PanelHeadProps) {
  const { snapshot, cancel, dismiss } = strip.batch;
  return (
    <>
      <ActionStrip {...strip} />
      {snapshot && (
        <div className="kx-panel-batch">
          <BatchProgressCard
            title={batchTitle}
            snapshot={snapshot}
            onCancel={cancel}
            onDismiss={dismiss}
            onRetryFailed={strip.onBatchSync}
          />
        </div>
      )}
    </>
  );
}
