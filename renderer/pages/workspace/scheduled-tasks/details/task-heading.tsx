import { ReportIcon } from '@renderer/components/icons/line-icons';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useLocale, useTranslate } from '../frame/text-contexts';
import { CompileTaskTypeTag } from '../list/compile-task-type-tag';
import { formatCompileTime } from '../widgets/format-compile-time';
import type { TaskSummary } from './task-summary';

interface TaskHeadingProps {
  task: TaskSummary;
  /** Used if the summary names no skill. */
  fallbackSkillUri?: string;
}

/** A task's title, with its type, owner and age below. */
export function TaskHeading({ task, fallbackSkillUri }: TaskHeadingProps) {
  const { t } = useTranslate();
  const locale = useLocale();
  const { isTeamTask, ownerUserId, createdAt } = task;
  const title = isTeamTask && task.canViewProduct !== false ? task.toUri : task.name;
  const typeLabel = isTeamTask ? t('team_experience_guide_title', {}, '团队经验') : task.skillName;

  return (
    <div className="kx-compile-drawer__heading">
      <span className="kx-compile-drawer__icon">
        <ReportIcon />
      </span>
      <Tooltip content={title} placement="bottom" focusVisibleOnly>
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the focus reveals a title that is cut off */}
        <h2 tabIndex={0}>{title}</h2>
      </Tooltip>
      <ul>
        {typeLabel && (
          <li>
            <CompileTaskTypeTag
              taskType={isTeamTask ? 'team-experience' : undefined}
              skillUri={task.skillUri ?? fallbackSkillUri}
              fallback={typeLabel}
            />
          </li>
        )}
        {ownerUserId && (
          <li>
            {t('compile_task_initiator', { name: ownerUserId }, '发起人 {name}')}
            {/* The English text has no place for the name. */}
            {locale === 'en-US' && ` ${ownerUserId}`}
          </li>
        )}
        {createdAt !== undefined && (
          <li>{t('compile_task_created_at', { time: formatCompileTime(createdAt) }, '首次创建于 {time}')}</li>
        )}
      </ul>
    </div>
  );
}
