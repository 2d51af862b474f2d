import type { CompileRunOutput } from '@workspace-ui/server/compile-records';
import type { ReactNode } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { CompileDetailsStateView } from '../widgets/compile-details-state-view';
import { outputsStatusText } from './execution-labels';

interface RunOutputsListProps {
  outputs: readonly CompileRunOutput[];
  /** The server's reason why the run did nothing. */
  noopReason?: string | null;
  renderUri(uri: string): ReactNode;
}

/** Lists a completed run's outputs when their versions can't be shown, or says why there are none. */
export function RunOutputsList({ outputs, noopReason, renderUri }: RunOutputsListProps) {
  const { t } = useTranslate();
  if (outputs.length === 0) {
    return <CompileDetailsStateView status="empty" message={outputsStatusText(noopReason, t)} />;
  }
  return (
    <div className="kx-execution__output-list">
      <p>{t('compile_execution_versions_unavailable', {}, '暂时无法查看执行关联的文件版本')}</p>
      <ul>
        {outputs.map(({ uri, snapshotId }) => (
          <li key={`${uri} ${snapshotId}`}>{renderUri(uri)}</li>
        ))}
      </ul>
    </div>
  );
}
