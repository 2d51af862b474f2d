/*
 * Lets the user pick sync statuses in a popover and hands them over only on confirmation. Opening
 * copies `applied` into `pending`, ticking boxes changes only that copy, and dismissing the panel
 * drops it. The same state decides whether the popover is open, so the two can't disagree.
 */
import { Popover } from '@ui-base/controls/floating/popover';
import { FilterIcon } from '@workspace-ui/icons/interface-icons';
import { Button, Checkbox } from 'antd';
import { useRef, useState } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { SYNC_STATUSES, type SyncStatus } from './import-task-row';

interface SyncStatusFilterProps {
  /**
   * The full list of statuses stands for "no filter".
   */
  applied: readonly SyncStatus[];
  onApply(statuses: readonly SyncStatus[]): void;
}

/** The filter button of the scheduled-sync column, with its panel. */
export function SyncStatusFilter({ applied, onApply }: SyncStatusFilterProps) {
  const { t } = useTranslate();
  const button = useRef<HTMLButtonElement>(null);
  // Undefined while the panel is closed.
  const [pending, setPending] = useState<SyncStatus[]>();
  const label = t('filter_timed_sync_status', {}, '筛选定时同步状态');
  // An empty selection is shorter than the full list too, so it also shows the button as active.
  const isActive = applied.length < SYNC_STATUSES.length;

  const apply = (statuses: readonly SyncStatus[]) => {
    onApply(statuses);
    setPending(undefined);
    // The pressed button disappears with the panel, so keyboard focus would be lost if it weren't
    // moved back here.
    button.current?.focus();
  };

  // "Clear" applies the full list straight away instead of unticking the boxes, and it ignores any
  // pending ticks.
  const panel = pending && (
    <div className="kx-import-tasks__filter">
      <Checkbox.Group<SyncStatus>
        value={pending}
        options={[
          { value: 'enabled', label: t('timed_synchronization_enabled', {}, '已开启定时同步') },
          { value: 'disabled', label: t('timed_synchronization_not_enabled', {}, '未开启定时同步') },
        ]}
        onChange={setPending}
      />
      <footer>
        <Button size="small" type="text" onClick={() => apply(SYNC_STATUSES)}>
          {t('clear', {}, '清空')}
        </Button>
        <Button size="small" type="primary" onClick={() => apply(pending)}>
          {t('confirm', {}, '确定')}
        </Button>
      </footer>
    </div>
  );

  return (
    <Popover
      trigger="click"
      placement="bottom"
      ariaLabel={label}
      content={panel}
      open={pending !== undefined}
      onOpenChange={(isOpen) => setPending(isOpen ? [...applied] : undefined)}
    >
      <Button
        ref={button}
        size="small"
        color={isActive ? 'primary' : 'default'}
        variant={isActive ? 'filled' : 'text'}
        icon={<FilterIcon width={14} height={14} />}
        aria-label={label}
        data-active={isActive || undefined}
      />
    </Popover>
  );
}
