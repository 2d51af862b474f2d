import './compile-execution-details.css';
import { BackIcon } from '@renderer/components/icons/line-icons';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { Alert, Button, Tag } from 'antd';
import { useState } from 'react';
import type { CompileRunDetails } from '../actions/run-details';
import { useTranslate } from '../frame/text-contexts';
import type { CursorPagination } from '../queries/use-cursor-pages';
import { OutputVersionHistory, type OutputVersionHistoryProps } from '../versions/output-version-history';
import { CompileDetailsStateView } from '../widgets/compile-details-state-view';
import { LoadMoreFooter } from '../widgets/paging/load-more-footer';
import { UriLink } from '../widgets/uri-link';
import type { ViewState } from '../widgets/view-state';
import { compileRunStatusLabel, compileTriggerLabel } from './execution-labels';
import { RunOutputsList } from './run-outputs-list';
import { RunParametersView } from './run-parameters-view';

type VersionHistorySource = Omit<OutputVersionHistoryProps, 'outputs' | 'onBusyChange' | 'onOpenUri'>;

interface CompileExecutionDetailsProps {
  /** Identifies the run. Another key starts a new dialog. */
  scopeKey: string;
  isVisible: boolean;
  state: ViewState<CompileRunDetails>;
  outputState: ViewState<unknown>;
  outputPagination?: CursorPagination;
  /** Without it, the outputs are a plain list. */
  versionHistorySource?: VersionHistorySource;
  onClose(): void;
  onBack?(): void;
  onRetry?(): void;
  onRetryOutputs?(): void;
  onOpenUri?(uri: string): void;
}

/** A dialog with one run's parameters and the versions of the files that it wrote. */
export const CompileExecutionDetails = (props: CompileExecutionDetailsProps) =>
  props.isVisible && <ExecutionDialog key={props.scopeKey} {...props} />;

function ExecutionDialog({
  state,
  outputState,
  outputPagination,
  versionHistorySource,
  onClose,
  onBack,
  onRetry,
  onRetryOutputs,
  onOpenUri,
}: CompileExecutionDetailsProps) {
  const { t } = useTranslate();
  // True while the question about a restore is open, which would go with this dialog.
  const [isBusy, setBusy] = useState(false);
  const backLabel = t('back_to_task_details', {}, '返回任务详情');

  const title = (
    <span className="kx-execution__title">
      {onBack && (
        <Tooltip content={backLabel} focusVisibleOnly>
          <Button
            size="small"
            type="text"
            icon={<BackIcon size={14} />}
            aria-label={backLabel}
            disabled={isBusy}
            onClick={onBack}
          />
        </Tooltip>
      )}
      {t('execution_details', {}, '执行详情')}
      {state.status === 'ready' && <RunTag run={state.data} />}
    </span>
  );

  const renderOutputs = ({ outputs, meta }: CompileRunDetails) => {
    if (outputState.status !== 'ready') {
      const { status, message } = outputState;
      return (
        <CompileDetailsStateView
          status={status}
          message={status === 'error' ? message : undefined}
          onRetry={onRetryOutputs}
        />
      );
    }
    if (outputs?.length && versionHistorySource) {
      return (
        <OutputVersionHistory
          {...versionHistorySource}
          outputs={outputs}
          onBusyChange={setBusy}
          onOpenUri={onOpenUri}
        />
      );
    }
    return (
      <RunOutputsList
        outputs={outputs ?? []}
        noopReason={meta?.noopReason}
        renderUri={(uri) => <UriLink uri={uri} isDisabled={isBusy} onOpen={onOpenUri} />}
      />
    );
  };

  return (
    <Dialog
      open
      className="kx-execution"
      style={{ width: 1174 }}
      showTitle
      title={title}
      closeLabel={t('close', {}, '关闭')}
      maskClosable={false}
      onClose={isBusy ? undefined : onClose}
    >
      {state.status === 'ready' ? (
        <>
          <RunParametersView run={state.data} isDisabled={isBusy} onOpenUri={onOpenUri} />
          {state.data.status === 'failed' && state.data.error && (
            <Alert type="error" showIcon title={state.data.error} />
          )}
          {state.data.status === 'completed' && (
            <div className="kx-execution__outputs">
              {renderOutputs(state.data)}
              <LoadMoreFooter
                pagination={outputPagination}
                label={t('load_more_outputs', {}, '加载更多产出')}
              />
            </div>
          )}
        </>
      ) : (
        <CompileDetailsStateView status={state.status} message={state.message} onRetry={onRetry} />
      )}
    </Dialog>
  );
}

const STATUS_COLORS: Partial<Record<string, string>> = {
  committing: 'blue',
  running: 'blue',
  cancelling: 'blue',
  completed: 'green',
  failed: 'red',
  terminated: 'volcano',
};

function RunTag({ run }: { run: CompileRunDetails }) {
  const { t } = useTranslate();
  const kind = run.kindLabel ?? compileTriggerLabel(run.kind, t);
  const status = run.statusLabel ?? compileRunStatusLabel(run.status, t);
  const ids = [`Operation ID: ${run.id}`, ...(run.taskId ? [`Task ID: ${run.taskId}`] : [])];
  return (
    <Tooltip className="kx-compile-lines" content={ids.join('\n')} placement="bottom">
      <Tag color={STATUS_COLORS[run.status]}>{`${kind} · ${status}`}</Tag>
    </Tooltip>
  );
}
