/*
 * Shows a schedule as a tag, cyan if it updates automatically, with the label repeated in a
 * tooltip. An empty label gives a dash.
 */
import './cells.css';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Tag } from 'antd';

interface ScheduleTagProps {
  label: string;
  autoUpdate: boolean;
}

export function ScheduleTag({ label, autoUpdate }: ScheduleTagProps) {
  if (!label) return '-';
  return (
    <Tooltip content={label}>
      <Tag className="kx-compile-schedule-tag" color={autoUpdate ? 'cyan' : undefined}>
        {label}
      </Tag>
    </Tooltip>
  );
}
