import { FileIcon } from '@renderer/components/icons/line-icons';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { Select } from 'antd';
import { useTranslate } from '../frame/text-contexts';
import type { OutputFileEntry } from './version-choices';

interface VersionFileSelectProps {
  files: readonly OutputFileEntry[];
  selected?: OutputFileEntry;
  isDisabled: boolean;
  onChange(fileId: string): void;
}

/** Chooses one of a run's output files. */
export function VersionFileSelect({ files, selected, isDisabled, onChange }: VersionFileSelectProps) {
  const { t } = useTranslate();
  return (
    <Select
      className="kx-output-versions__file"
      aria-label={t('version_history_select_file', {}, '选择文件')}
      prefix={<FileIcon size={14} />}
      value={selected?.id}
      options={files.map(({ id, uri }) => ({ value: id, label: uri, title: '' }))}
      optionRender={({ data }) => <MiddleEllipsisPath value={data.label} tooltipPosition="right" />}
      labelRender={() => <MiddleEllipsisPath value={selected?.uri ?? ''} focusable />}
      disabled={isDisabled}
      onChange={(fileId) => onChange(fileId)}
    />
  );
}
