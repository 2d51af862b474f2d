/*
 * Renders four cells of the import task table from rows whose texts are already prepared by
 * toImportTaskRow. The cells therefore compare against NO_VALUE, not against undefined, to detect
 * a missing text. They hold no state, and editing is passed up through onEdit.
 */
import { FileIcon, FolderIcon, LinkIcon } from '@renderer/components/icons/line-icons';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { EditIcon } from '@workspace-ui/icons/interface-icons';
import { Button, Tag } from 'antd';
import { useTranslate } from '../frame/text-contexts';
import { type ImportTaskRow, NO_VALUE } from './import-task-row';
import { GitPlatformIcon } from './source-marks';

interface CellProps {
  row: ImportTaskRow;
}

export function ResourceCell({ row }: CellProps) {
  // Any kind other than 'file', including a missing one, gets the folder icon. The kind matters
  // only for sources that are not git, which show their platform instead.
  const KindIcon = row.resourceKind === 'file' ? FileIcon : FolderIcon;
  return (
    <span className="kx-import-tasks__cell">
      {row.sourceType === 'git' ? <GitPlatformIcon platform={row.platform} /> : <KindIcon size={16} />}
      <Tooltip content={row.name}>
        <span className="kx-import-tasks__text">{row.name}</span>
      </Tooltip>
      {row.resourceTagLabel && <Tag>{row.resourceTagLabel}</Tag>}
    </span>
  );
}

/**
 * Without onEdit the button stays visible but disabled, so the column looks the same in a table
 * that can't be edited.
 */
export function SyncCell({ row, onEdit }: CellProps & { onEdit?(row: ImportTaskRow): void }) {
  const { t } = useTranslate();
  const editLabel = t('edit_sync_interval', {}, '编辑定时周期');
  return (
    <span className="kx-import-tasks__cell">
      <Tag color={row.syncStatus === 'enabled' ? 'cyan' : undefined}>{row.syncLabel}</Tag>
      <Button
        size="small"
        type="text"
        icon={<EditIcon width={14} height={14} />}
        aria-label={editLabel}
        title={editLabel}
        disabled={!onEdit}
        onClick={() => onEdit?.(row)}
      />
    </span>
  );
}

export function SourceCell({
  row: { sourceLabel, sourceUrl, sourceType, sourceIcon: SourceIcon },
}: CellProps) {
  // sourceIcon is looked up by source type, and the link icon covers types for which the lookup
  // gives none.
  const icon = SourceIcon ? (
    <SourceIcon width={14} height={14} aria-hidden="true" data-source-type={sourceType?.trim()} />
  ) : (
    <LinkIcon size={14} />
  );
  // The icon needs both a label and a URL, so a row with only one of them shows just the text or
  // the dash.
  return (
    <span className="kx-import-tasks__cell kx-import-task-source-value">
      {sourceLabel !== NO_VALUE && sourceUrl !== NO_VALUE && icon}
      <span className="kx-import-tasks__text">{sourceLabel}</span>
    </span>
  );
}

export function LastRunCell({
  row: { lastExecutionStatus, lastExecutionTime, lastExecutionError },
}: CellProps) {
  const { t } = useTranslate();
  if (lastExecutionStatus === 'running') return t('synchronization_running', {}, '同步中');
  // The failure text can take keyboard focus only when there is an error message, because
  // otherwise there is no tooltip content to reach.
  if (lastExecutionStatus === 'failed') {
    return (
      <Tooltip content={lastExecutionError}>
        <span className="kx-import-tasks__failure" tabIndex={lastExecutionError ? 0 : undefined}>
          {t('synchronization_failed', {}, '同步失败')}
        </span>
      </Tooltip>
    );
  }
  // Reached for every status except running and failed, including a missing one. The tooltip
  // repeats the time in full for a narrow column and is switched off for the dash.
  return (
    <Tooltip content={lastExecutionTime} disabled={lastExecutionTime === NO_VALUE}>
      <span>{lastExecutionTime}</span>
    </Tooltip>
  );
}
