/*
 * Shows a task's type as an icon and a label, with the label repeated in a tooltip, and falls back
 * to plain text for a task without a type.
 */
import '../widgets/cells.css';
import { BookIcon, BulbIcon, ReportIcon } from '@renderer/components/icons/line-icons';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useTranslate } from '../frame/text-contexts';
import { type CompileTaskType, compileTaskTypeLabel, compileTaskTypeOf } from '../model/compile-task-type';

interface CompileTaskTypeTagProps {
  skillUri?: string;
  /** Takes precedence over the type that the skill implies. */
  taskType?: CompileTaskType;
  /** The text for a task without a type. */
  fallback?: string;
}

/**
 * Needs an entry for each `CompileTaskType`, since the lookup below doesn't check for a missing
 * one.
 */
const ICONS = { 'team-experience': BulbIcon, wiki: BookIcon, report: ReportIcon };

export function CompileTaskTypeTag({ skillUri = '', taskType, fallback = '-' }: CompileTaskTypeTagProps) {
  const { t } = useTranslate();
  // The skill's URI is examined only if the caller gives no type.
  const type = taskType ?? compileTaskTypeOf(skillUri);
  const label = type ? compileTaskTypeLabel(type, t) : fallback;
  // Stays `undefined` without a type, so just the fallback text is drawn.
  const Icon = type && ICONS[type];
  return (
    <Tooltip content={label}>
      <span className="kx-compile-cell" data-task-type={type}>
        {Icon && <Icon size={14} />}
        <span className="kx-compile-text">{label}</span>
      </span>
    </Tooltip>
  );
}
