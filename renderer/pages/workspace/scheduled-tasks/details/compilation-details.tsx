import { useState } from 'react';
import { CompileConfigurationSection } from '../configuration/compile-configuration-section';
import { CompileExecutionDetails } from '../executions/compile-execution-details';
import type { RenderStatusIcon } from '../executions/execution-status-icon';
import { useCompilationSource } from '../frame/compilation-source-context';
import { useTranslate } from '../frame/text-contexts';
import type { CompilationSource } from '../model/compile-data-source';
import { editableRevisionOf, toCurrentConfiguration } from '../model/current-configuration';
import type { TaskManagementScope, WorkspaceEdition } from '../model/task-management-scope';
import {
  type ConfigurationSlot,
  type DrawerTab,
  TaskDetailsDrawerKeyed,
} from './compile-task-details-drawer';
import { conflictHandlingBlockReason } from './conflict-handling-block-reason';
import { useCompilationDetails } from './use-compilation-details';
import type { ListedConflicts } from './use-conflict-count';

export interface CompilationDetailsProps {
  scope: TaskManagementScope;
  workspaceEdition?: WorkspaceEdition;
  source: CompilationSource;
  /** The task's compile name. */
  name: string;
  /** The run whose details are open. */
  taskId?: string;
  rowKey?: string;
  initialTab?: DrawerTab;
  isTeamStandardsVisible?: boolean;
  /** Reads the task of this user instead of the current user's. */
  requestedOwnerUserId?: string;
  /** The list's values. They fill in for fields that the task's own responses lack. */
  listedOwnerUserId?: string;
  listedExecutorUserId?: string;
  listedConflicts?: ListedConflicts;
  renderExecutionStatusIcon?: RenderStatusIcon;
  getResourceHref?(uri: string): string | undefined;
  /** Opens the details of a run, or closes them when called without one. */
  onTaskChange(taskId?: string): void;
  onClose(): void;
  onOpenUri?(uri: string): void;
  /** Without it, handling conflicts opens the target directory. */
  onManageConflicts?(toUri: string): void;
}

/** The drawer of one compile task and, on top of it, the dialog of the run that is open. */
export function CompilationDetails({
  scope: pageScope,
  workspaceEdition = 'enterprise',
  source,
  name,
  taskId,
  rowKey = name,
  initialTab,
  isTeamStandardsVisible,
  requestedOwnerUserId,
  listedOwnerUserId,
  listedExecutorUserId,
  listedConflicts,
  renderExecutionStatusIcon,
  getResourceHref,
  onTaskChange,
  onClose,
  onOpenUri,
  onManageConflicts,
}: CompilationDetailsProps) {
  const { t } = useTranslate();
  const { scopeKey } = useCompilationSource();
  const [historyPage, setHistoryPage] = useState(1);
  const [isConfiguring, setConfiguring] = useState(false);
  // Details that open directly on a run get their drawer once that run is closed.
  const [hasDrawer, setHasDrawer] = useState(!taskId);
  if (!taskId && !hasDrawer) setHasDrawer(true);

  const scope = { ...pageScope, workspaceEdition };
  const { reads, ownerScope, config, target, updateNow, summary, history, execution, outputs } =
    useCompilationDetails({
      scope,
      name,
      taskId,
      requestedOwnerUserId,
      listedOwnerUserId,
      listedExecutorUserId,
      listedConflicts,
      isConfiguring,
    });

  const leaveFor = (open: ((uri: string) => void) | undefined) =>
    open &&
    ((uri: string) => {
      onClose();
      open(uri);
    });
  const openUri = leaveFor(onOpenUri);
  const openConflicts = leaveFor(onManageConflicts ?? onOpenUri);

  const renderConfiguration = (slot: ConfigurationSlot) => (
    <CompileConfigurationSection
      scope={ownerScope}
      compileName={name}
      isTitleVisible={false}
      isTeamStandardsVisible={isTeamStandardsVisible}
      isWritable={Boolean(source.update && source.listDirectory && source.fileInfo) && !slot.isDisabled}
      getResourceHref={getResourceHref}
      onEditingChange={slot.onEditingChange}
      onBusyChange={slot.onBusyChange}
      onOpenUri={slot.onOpenUri}
    />
  );

  return (
    <>
      {hasDrawer && (
        <TaskDetailsDrawerKeyed
          scopeKey={JSON.stringify([scopeKey, rowKey])}
          revision={editableRevisionOf(config)}
          isVisible
          isBackgrounded={Boolean(taskId)}
          initialTab={initialTab}
          state={summary}
          updateNow={updateNow}
          manageConflicts={
            openConflicts && {
              disabledReason: conflictHandlingBlockReason(
                t,
                summary.status === 'ready' ? summary.data : undefined,
              ),
              onOpen: openConflicts,
            }
          }
          history={history}
          historyPagination={reads.historyPagination}
          historyPage={historyPage}
          currentConfiguration={config && toCurrentConfiguration(config, t)}
          renderConfiguration={config && renderConfiguration}
          renderExecutionStatusIcon={renderExecutionStatusIcon}
          onClose={onClose}
          onRetryDetail={reads.retryVerification}
          onRetryHistory={reads.retryHistory}
          onHistoryPageChange={setHistoryPage}
          onOpenProduct={openUri}
          onOpenExecution={(row) => onTaskChange(row.id)}
          onConfiguringChange={setConfiguring}
        />
      )}
      <CompileExecutionDetails
        scopeKey={JSON.stringify([scopeKey, rowKey, taskId])}
        isVisible={Boolean(taskId)}
        state={execution}
        outputState={outputs}
        outputPagination={reads.outputPagination}
        versionHistorySource={
          config && {
            scope,
            toUri: config.toUri,
            ownerKey: JSON.stringify([name, taskId]),
            canMutate: Boolean(source.restore),
            isTargetRunning: target.isBusy,
            recheckTargetRunning: target.recheck,
          }
        }
        onClose={() => onTaskChange()}
        onBack={() => onTaskChange()}
        onRetry={reads.retryVerification}
        onRetryOutputs={reads.outputs.retry}
        onOpenUri={openUri}
      />
    </>
  );
}
