/*
 * Draws the two marks of a task's state: an icon for a single step and a coloured tag for the
 * whole task. Both take their wording from the same status labels and show a spinner while work
 * goes on.
 */
import './task-marks.css';
import { CircleCheckIcon, CircleCrossIcon, CircleIcon } from '@renderer/components/icons/line-icons';
import type { InterfaceLanguage } from '@shared/preferences';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { Tag } from 'antd';
import { normalizeTaskStatus, type TaskStatus } from './model/background-task';
import { taskStatusLabel } from './model/task-labels';
import type { StageState } from './model/task-stages';

/**
 * Pending and unknown statuses have no entry, so their tags get no colour.
 */
export const STATUS_COLORS: Partial<Record<TaskStatus, string>> = {
  completed: 'green',
  failed: 'red',
  cancelled: 'red',
  running: 'blue',
  cancelling: 'blue',
};

const STAGE_ICONS = { completed: CircleCheckIcon, failed: CircleCrossIcon, pending: CircleIcon };

export function StageStateIcon({ state, language }: { state: StageState; language: InterfaceLanguage }) {
  // `running` has no icon here and falls through to the spinner. The test also narrows `state` to
  // the keys of `STAGE_ICONS`.
  const Icon = state === 'running' ? undefined : STAGE_ICONS[state];
  return (
    <span
      className="kx-task-stage-icon"
      data-state={state}
      role="img"
      aria-label={taskStatusLabel(state, language)}
    >
      {Icon ? <Icon size={14} /> : <LoadingIcon />}
    </span>
  );
}

interface TaskStatusTagProps {
  status: string | undefined;
  percent?: number;
  language: InterfaceLanguage;
}

export function TaskStatusTag({ status, percent, language }: TaskStatusTagProps) {
  // The percentage appears only while running, not while cancelling, and 0 is shown because only
  // undefined hides it.
  return (
    <Tag className="kx-task-status-tag" color={STATUS_COLORS[normalizeTaskStatus(status)]}>
      {(status === 'running' || status === 'cancelling') && <LoadingIcon />}
      {taskStatusLabel(status, language)}
      {status === 'running' && percent !== undefined && ` ${percent}%`}
    </Tag>
  );
}
