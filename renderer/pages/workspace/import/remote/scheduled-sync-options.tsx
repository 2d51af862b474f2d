import { textIn } from '@renderer/language/pick-text';
import { Button, Input, Switch } from 'antd';
import { FieldGroup, FieldRow } from '../import-frame';
import type { FormSectionProps } from './form-fields';
import { isValidInterval, SYNC_INTERVAL_CHOICES } from './remote-import-form';

export function ScheduledSyncOptions({
  values: { watchEnabled, watchInterval },
  language,
  isRequired,
  onChange,
}: FormSectionProps & { isRequired: boolean }) {
  const text = textIn(language);
  const label = text('定时同步', 'Scheduled Sync');
  const intervalLabel = text('同步周期（分钟）', 'Sync Interval (minutes)');
  const isInvalid = !isValidInterval(watchInterval);
  return (
    <div className="kx-import__box">
      <FieldRow>
        <div className="kx-import__line">
          {label}
          <p className="kx-import__hint">
            {text(
              '定期检查远程资源更新并自动重新导入',
              'Periodically check for updates and re-import automatically',
            )}
          </p>
        </div>
        <Switch
          size="small"
          aria-label={label}
          checked={watchEnabled}
          disabled={isRequired}
          onChange={(checked) => onChange({ watchEnabled: checked })}
        />
      </FieldRow>
      {watchEnabled && (
        <FieldGroup label={intervalLabel}>
          <FieldRow>
            <Input
              aria-label={intervalLabel}
              aria-invalid={isInvalid}
              status={isInvalid ? 'error' : undefined}
              style={{ width: 120 }}
              placeholder="1440"
              value={watchInterval}
              onChange={(event) => onChange({ watchInterval: event.target.value })}
            />
            {SYNC_INTERVAL_CHOICES.map(({ value, chinese, english }) => (
              <Button
                key={value}
                size="small"
                color={value === watchInterval ? 'primary' : 'default'}
                variant="filled"
                aria-pressed={value === watchInterval}
                onClick={() => onChange({ watchInterval: value })}
              >
                {text(chinese, english)}
              </Button>
            ))}
          </FieldRow>
          {isInvalid && (
            <p className="kx-import__hint" data-failed>
              {text('请输入大于 0 的分钟数', 'Enter a number of minutes above 0')}
            </p>
          )}
        </FieldGroup>
      )}
    </div>
  );
}
