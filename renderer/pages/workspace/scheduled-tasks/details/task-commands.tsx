import { FolderOpenIcon, MoreIcon, RefreshIcon } from '@renderer/components/icons/line-icons';
import { Dropdown } from '@ui-base/controls/dropdown/dropdown';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { Button } from 'antd';
import { useTranslate } from '../frame/text-contexts';
import { DisabledReason } from '../widgets/disabled-reason';
import type { CompileActionControl, TaskConfirmation } from '../widgets/task-confirmation';
import type { TaskSummary } from './task-summary';

export interface ManageConflicts {
  disabledReason?: string;
  onOpen(toUri: string): void;
}

interface TaskCommandsProps {
  task: TaskSummary;
  /** True while a confirmation or an editor is open. */
  isBlocked: boolean;
  updateNow?: CompileActionControl;
  manageConflicts?: ManageConflicts;
  openProductDisabledReason?: string;
  isMenuOpen: boolean;
  onMenuOpenChange(isOpen: boolean): void;
  onOpenProduct?(uri: string): void;
  onRequestAction(confirmation: TaskConfirmation): void;
}

export const updateConfirmationKey = (task: TaskSummary) => `update:${task.id}`;

/** The buttons beside a task's title. */
export function TaskCommands({
  task,
  isBlocked,
  updateNow,
  manageConflicts,
  openProductDisabledReason,
  isMenuOpen,
  onMenuOpenChange,
  onOpenProduct,
  onRequestAction,
}: TaskCommandsProps) {
  const { t } = useTranslate();
  const noProductYet = t('compile_task_initializing_product', {}, '首次初始化完成前暂无产物');
  const productReason = openProductDisabledReason ?? (task.initialized ? undefined : noProductYet);
  const canOpenProduct = onOpenProduct && task.canViewProduct !== false && !productReason && !isBlocked;

  const askToUpdate = (action: CompileActionControl) =>
    onRequestAction({
      key: updateConfirmationKey(task),
      visible: true,
      title: t('compile_task_update_confirm_title', {}, '立即更新此目录？'),
      description: t(
        'compile_task_update_product_confirm',
        { name: task.name },
        '将使用当前配置重新生成「{name}」的产物，定时更新设置保持不变。',
      ),
      okText: t('compile_task_update_confirm_ok', {}, '确定更新'),
      action,
    });

  return (
    <div className="kx-compile-drawer__commands">
      <DisabledReason reason={productReason} placement="bottom">
        <Button
          icon={<FolderOpenIcon size={14} />}
          disabled={!canOpenProduct}
          onClick={() => onOpenProduct?.(task.toUri)}
        >
          {t('view_product', {}, '查看产物')}
        </Button>
      </DisabledReason>
      {updateNow && (
        <DisabledReason reason={updateNow.disabledReason} placement="bottom">
          <Button
            type="primary"
            icon={<RefreshIcon size={14} />}
            disabled={isBlocked || updateNow.isDisabled}
            onClick={() => askToUpdate(updateNow)}
          >
            {t('update_now', {}, '立即更新')}
          </Button>
        </DisabledReason>
      )}
      {manageConflicts && (
        <Dropdown
          disabled={isBlocked}
          open={isMenuOpen}
          onOpenChange={onMenuOpenChange}
          trigger={
            <Button
              icon={<MoreIcon size={14} />}
              aria-label={t('more_actions', {}, '更多操作')}
              disabled={isBlocked}
            />
          }
        >
          <DisabledReason reason={manageConflicts.disabledReason} placement="left">
            <DropdownItem
              disabled={Boolean(manageConflicts.disabledReason)}
              onClick={() => manageConflicts.onOpen(task.toUri)}
            >
              {t('handle_conflicts', {}, '处理冲突')}
            </DropdownItem>
          </DisabledReason>
        </Dropdown>
      )}
    </div>
  );
}
