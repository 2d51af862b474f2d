import './compile-schedule-dialog.css';
import { isValidSchedule, type ScheduleDraft } from '@workspace-ui/compile/schedule';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { Alert, Button } from 'antd';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslate } from '../../frame/text-contexts';
import { CompileScheduleEditor } from './compile-schedule-editor';

interface CompileScheduleDialogProps {
  value: ScheduleDraft;
  /** The message of a failed save. */
  error: string;
  isDisabled: boolean;
  isSaving: boolean;
  onChange(value: ScheduleDraft): void;
  /** Called only with a valid value. */
  onConfirm(): void;
  onCancel(): void;
}

export function CompileScheduleDialog(props: CompileScheduleDialogProps) {
  const { value, error, isDisabled, isSaving, onChange, onConfirm, onCancel } = props;
  const { t } = useTranslate();
  const form = useRef<HTMLFormElement>(null);
  const [rejectedValue, setRejectedValue] = useState<ScheduleDraft>();

  function submit(): void {
    if (isValidSchedule(value)) {
      onConfirm();
      return;
    }
    flushSync(() => setRejectedValue(value));
    form.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
  }

  return (
    <Dialog
      open
      showTitle
      title={t('compile_configuration_edit_schedule', {}, '修改更新策略')}
      className="kx-compile-schedule-dialog"
      closeLabel={t('close', {}, '关闭')}
      onClose={onCancel}
    >
      <form
        ref={form}
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          submit();
        }}
      >
        <CompileScheduleEditor
          value={value}
          disabled={isDisabled || isSaving}
          showsErrors={rejectedValue === value}
          onChange={onChange}
        />
        {error && <Alert type="error" showIcon title={error} />}
        <footer>
          <Button type="text" onClick={onCancel}>
            {isSaving ? t('close', {}, '关闭') : t('cancel', {}, '取消')}
          </Button>
          <Button type="primary" htmlType="submit" loading={isSaving} disabled={isDisabled && !isSaving}>
            {t('confirm', {}, '确定')}
          </Button>
        </footer>
      </form>
    </Dialog>
  );
}
