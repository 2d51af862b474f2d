import './cells.css';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Tag } from 'antd';

interface ScheduleTagProps {
  label: string;
  autoUpdate: boolean;
  /** Replaces the time zone note at the label's end. */
  syncLabel?: string;
}

const TIME_ZONE_NOTE = /\s*[（(]北京时间[）)]$/;

export function ScheduleTag({ label, autoUpdate, syncLabel = ' 同步' }: ScheduleTagProps) {
  if (!label) return '-';
  return (
    <Tooltip content={label}>
      <Tag className="kx-compile-schedule-tag" color={autoUpdate ? 'cyan' : undefined}>
        {label.replace(TIME_ZONE_NOTE, () => syncLabel)}
      </Tag>
    </Tooltip>
  );
}
