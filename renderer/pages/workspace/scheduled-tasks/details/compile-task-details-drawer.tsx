import './compile-task-details-drawer.css';
import { useNotices } from '@renderer/components/actions/notices';
import { Drawer, Tabs } from 'antd';
import { type ReactNode, useEffect, useState } from 'react';
import { CompileExecutionHistory } from '../executions/compile-execution-history';
import {
  type ExecutionHistoryRow,
  type HistoryPresentation,
  rowAction,
} from '../executions/execution-history-row';
import type { RenderStatusIcon } from '../executions/execution-status-icon';
import { useTranslate } from '../frame/text-contexts';
import type { CursorPagination } from '../queries/use-cursor-pages';
import { CompileDetailsStateView } from '../widgets/compile-details-state-view';
import { StatusLine } from '../widgets/status-line';
import { TaskConfirmDialog } from '../widgets/task-confirm-dialog';
import type { CompileActionControl, TaskConfirmation } from '../widgets/task-confirmation';
import type { ViewState } from '../widgets/view-state';
import { CompileConfigurationSummary, type ConfigurationSummaryValue } from './compile-configuration-summary';
import { type ManageConflicts, TaskCommands, updateConfirmationKey } from './task-commands';
import { TaskHeading } from './task-heading';
import type { TaskSummary } from './task-summary';
import { useDrawerFlags } from './use-drawer-flags';

export type DrawerTab = 'history' | 'configuration';

/** The drawer's props for the content of its configuration tab. */
export interface ConfigurationSlot {
  isDisabled: boolean;
  onEditingChange(isEditing: boolean): void;
  onBusyChange(isBusy: boolean): void;
  onOpenUri?(uri: string): void;
}

interface CompileTaskDetailsDrawerProps {
  /** Changes when somebody edits the task. Open confirmations and menus close then. */
  revision: string;
  isVisible: boolean;
  /** Another dialog lies on top. */
  isBackgrounded?: boolean;
  initialTab?: DrawerTab;
  state: ViewState<TaskSummary>;
  updateNow?: CompileActionControl;
  manageConflicts?: ManageConflicts;
  openProductDisabledReason?: string;
  history: ViewState<readonly ExecutionHistoryRow[]>;
  historyPagination?: CursorPagination;
  historyPresentation?: HistoryPresentation;
  historyPage?: number;
  /** Shown read-only when there is no `renderConfiguration`. */
  currentConfiguration?: ConfigurationSummaryValue;
  isTargetVisible?: boolean;
  renderConfiguration?(slot: ConfigurationSlot): ReactNode;
  renderExecutionStatusIcon?: RenderStatusIcon;
  /** Called after the closing animation. */
  onClose(): void;
  onRetryDetail?(): void;
  onRetryHistory?(): void;
  onHistoryPageChange?(page: number): void;
  onOpenProduct?(uri: string): void;
  onOpenExecution?(row: ExecutionHistoryRow): void;
  /** Reports whether the configuration tab holds an unsaved edit. */
  onConfiguringChange?(isConfiguring: boolean): void;
}

/** Starts a new drawer whenever `scopeKey` changes. */
export const TaskDetailsDrawerKeyed = ({
  scopeKey,
  ...drawer
}: CompileTaskDetailsDrawerProps & { scopeKey: string }) => (
  <CompileTaskDetailsDrawer key={scopeKey} {...drawer} />
);

function CompileTaskDetailsDrawer(props: CompileTaskDetailsDrawerProps) {
  const { isVisible, isBackgrounded, state, onConfiguringChange } = props;
  const { t } = useTranslate();
  const { toast } = useNotices();
  const flags = useDrawerFlags(props.revision);
  const [isClosing, setClosing] = useState(false);
  const canClose = !isBackgrounded && !flags.isBlocked;
  const close = () => {
    if (canClose) setClosing(true);
    else if (flags.isConfiguring) {
      toast('info', t('compile_configuration_unsaved', {}, '「任务配置」中有未保存的修改，请先保存或取消'));
    }
  };
  useEffect(() => onConfiguringChange?.(flags.isConfiguring), [flags.isConfiguring, onConfiguringChange]);

  const renderConfigurationTab = (task: TaskSummary) => {
    // Opening a URI leaves the page, which would discard an open editor.
    const onOpenUri = task.canViewProduct === false || flags.isConfiguring ? undefined : props.onOpenProduct;
    if (props.renderConfiguration) {
      return props.renderConfiguration({
        isDisabled: flags.isConfirming,
        onEditingChange: flags.setEditing,
        onBusyChange: flags.setSaving,
        onOpenUri,
      });
    }
    return props.currentConfiguration ? (
      <CompileConfigurationSummary
        value={props.currentConfiguration}
        isTargetVisible={props.isTargetVisible}
        onOpenUri={onOpenUri}
      />
    ) : (
      <StatusLine>{t('compile_task_configuration_unavailable', {}, '暂时无法查看任务配置')}</StatusLine>
    );
  };

  const historyTab = (
    <CompileExecutionHistory
      state={props.history}
      pagination={props.historyPagination}
      presentation={props.historyPresentation}
      currentPage={props.historyPage}
      isDisabled={flags.isConfiguring}
      renderStatusIcon={props.renderExecutionStatusIcon}
      onPageChange={props.onHistoryPageChange}
      onRetry={props.onRetryHistory}
      onOpenExecution={props.onOpenExecution}
      onRequestAction={flags.requestConfirmation}
    />
  );

  return (
    <>
      <Drawer
        open={isVisible && !isClosing}
        className="kx-compile-drawer"
        title={t('task_details', {}, '任务详情')}
        size={900}
        destroyOnHidden
        closable={!flags.isBusy && { placement: 'end', 'aria-label': t('close', {}, '关闭') }}
        keyboard={canClose}
        mask={{ closable: canClose }}
        onClose={close}
        afterOpenChange={(isOpen) => !isOpen && isClosing && props.onClose()}
      >
        {state.status === 'ready' ? (
          <>
            <div className="kx-compile-drawer__header">
              <TaskHeading task={state.data} fallbackSkillUri={props.currentConfiguration?.skillUri} />
              <TaskCommands
                task={state.data}
                isBlocked={flags.isBlocked}
                updateNow={props.updateNow}
                manageConflicts={props.manageConflicts}
                openProductDisabledReason={props.openProductDisabledReason}
                isMenuOpen={flags.isMenuOpen}
                onMenuOpenChange={flags.setMenuOpen}
                onOpenProduct={props.onOpenProduct}
                onRequestAction={flags.requestConfirmation}
              />
            </div>
            <Tabs
              className="kx-compile-drawer__tabs"
              defaultActiveKey={props.initialTab ?? 'history'}
              items={[
                {
                  key: 'history',
                  label: t('compile_task_operations', {}, '任务操作'),
                  children: historyTab,
                  forceRender: true,
                },
                {
                  key: 'configuration',
                  label: t('task_configuration', {}, '任务配置'),
                  children: renderConfigurationTab(state.data),
                  forceRender: true,
                },
              ]}
            />
          </>
        ) : (
          <CompileDetailsStateView
            status={state.status}
            message={state.message}
            onRetry={props.onRetryDetail}
          />
        )}
      </Drawer>
      {isVisible && flags.confirmation && (
        <TaskConfirmDialog
          confirmation={withCurrentAction(flags.confirmation, props)}
          onBusyChange={flags.setConfirmBusy}
          onClose={flags.hideConfirmation}
          onAfterClose={flags.dropHiddenConfirmation}
        />
      )}
    </>
  );
}

/** A run can end while its confirmation is open. The action is then withdrawn, and can't be confirmed. */
function withCurrentAction(
  confirmation: TaskConfirmation,
  { state, history, updateNow }: CompileTaskDetailsDrawerProps,
): TaskConfirmation {
  const isUpdate = state.status === 'ready' && confirmation.key === updateConfirmationKey(state.data);
  const rows = history.status === 'ready' ? history.data : [];
  const action = isUpdate
    ? updateNow
    : rows.map(rowAction).find((each) => each?.key === confirmation.key)?.action;
  return { ...confirmation, action: action ?? { ...confirmation.action, isDisabled: true } };
}
