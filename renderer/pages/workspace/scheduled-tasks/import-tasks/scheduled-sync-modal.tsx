/*
 * Shows the sync switch and the interval fields in a dialog that is wrapped in a form. The OK
 * button is the form's submit button, so a click on it and Enter in the number field both end in
 * `onOk`. The values and the open state belong to the caller, and edits only go out through
 * callbacks. During a save the switch, the fields and OK are disabled, but the dialog can still be
 * dismissed.
 */
import './scheduled-sync-modal.css';
import { useRestoreFocus } from '@renderer/components/connection-forms/use-restore-focus';
import { Modal, Switch } from 'antd';
import { useId } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { ScheduledSyncFields } from './scheduled-sync-fields';
import { type SyncIntervalUnit, syncIntervalUnitLabel } from './sync-interval';

interface ScheduledSyncModalProps {
  isVisible: boolean;
  isEditScheduledSyncEnabled: boolean;
  /**
   * The field's text, which may be empty or out of range. The description shows 1 in place of
   * empty text.
   */
  editSyncIntervalValue: string;
  editSyncIntervalUnit: SyncIntervalUnit;
  isUpdateSubmitting: boolean;
  /**
   * When false, it disables the submit button, and browsers then don't submit the form on Enter
   * either.
   */
  canSubmit: boolean;
  /**
   * When true, the fields ignore the description built here. It is also what makes a notice appear
   * while sync is off.
   */
  shouldShowTokenConsumptionHint?: boolean;
  onScheduledSyncChange(isEnabled: boolean): void;
  onValueChange(value: string): void;
  onUnitChange(unit: SyncIntervalUnit): void;
  onOk(): void;
  /**
   * Can be called during a save too, when the button reads "close" instead of "cancel".
   */
  onCancel(): void;
}

/** The dialog that turns an import task's scheduled sync on or off and sets its interval. */
export function ScheduledSyncModal({
  isVisible,
  isEditScheduledSyncEnabled,
  editSyncIntervalValue: value,
  editSyncIntervalUnit: unit,
  isUpdateSubmitting,
  canSubmit,
  shouldShowTokenConsumptionHint,
  onScheduledSyncChange,
  onValueChange,
  onUnitChange,
  onOk,
  onCancel,
}: ScheduledSyncModalProps) {
  const { t } = useTranslate();
  // Ties the label to the switch, so that a click on the text toggles it and screen readers
  // announce its name.
  const switchId = useId();
  useRestoreFocus(isUpdateSubmitting);

  return (
    <Modal
      className="kx-scheduled-sync"
      width={420}
      open={isVisible}
      destroyOnHidden
      title={t('timing_synchronization_configuration', {}, '定时同步配置')}
      okText={t('confirm', {}, '确定')}
      cancelText={isUpdateSubmitting ? t('close', {}, '关闭') : t('cancel', {}, '取消')}
      okButtonProps={{
        htmlType: 'submit',
        loading: isUpdateSubmitting,
        disabled: !canSubmit || isUpdateSubmitting,
      }}
      cancelButtonProps={{ type: 'text' }}
      onCancel={onCancel}
      modalRender={(dialog) => (
        <form
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load a new page.
            event.preventDefault();
            onOk();
          }}
        >
          {dialog}
        </form>
      )}
    >
      <div className="kx-scheduled-sync__switch">
        <Switch
          id={switchId}
          size="small"
          checked={isEditScheduledSyncEnabled}
          disabled={isUpdateSubmitting}
          onChange={(isEnabled) => onScheduledSyncChange(isEnabled)}
        />
        <label htmlFor={switchId}>{t('scheduled_sync', {}, '定时同步')}</label>
      </div>
      <ScheduledSyncFields
        value={value}
        unit={unit}
        isScheduledSyncEnabled={isEditScheduledSyncEnabled}
        isDisabled={isUpdateSubmitting}
        shouldShowTokenConsumptionHint={shouldShowTokenConsumptionHint}
        description={t(
          'check_this_resource_every_{placeholder1}_{placeholder2}_and_sync_import_latest_content',
          { placeholder1: value || '1', placeholder2: syncIntervalUnitLabel(unit, t) },
          '每 {placeholder1} {placeholder2}检查该资源，并同步导入最新内容',
        )}
        onValueChange={onValueChange}
        onUnitChange={onUnitChange}
      />
    </Modal>
  );
}
