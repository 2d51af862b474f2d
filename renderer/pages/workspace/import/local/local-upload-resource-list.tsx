import { CheckIcon, FileIcon, FolderIcon, TrashIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { Button } from 'antd';
import type { LocalUploadResourceItem } from './sources/local-upload-item';

interface LocalUploadResourceListProps {
  items: readonly LocalUploadResourceItem[];
  language: InterfaceLanguage;
  /** Adds a row that says a selection is still being read. */
  showsPlaceholder: boolean;
  isLocked: boolean;
  onRemove(item: LocalUploadResourceItem): void;
}

/** The gathered files and folders, error rows first. */
export function LocalUploadResourceList({
  items,
  language,
  showsPlaceholder,
  isLocked,
  onRemove,
}: LocalUploadResourceListProps) {
  const text = textIn(language);
  const rows = items.toSorted((a, b) => Number(b.status === 'error') - Number(a.status === 'error'));
  const spinner = (
    <span role="img" aria-label={text('处理中', 'Processing')}>
      <LoadingIcon />
    </span>
  );
  return (
    <ul className="kx-upload__list">
      {showsPlaceholder && (
        <li>
          {spinner}
          <span role="status">{text('正在读取本地文件...', 'Reading local files...')}</span>
        </li>
      )}
      {rows.map((item) => (
        <li key={item.id} data-status={item.status}>
          {item.kind === 'directory' ? <FolderIcon size={16} /> : <FileIcon size={16} />}
          <span className="kx-import__line" title={item.relativePath}>
            {item.relativePath}
          </span>
          <span className="kx-upload__status" title={item.errorMessage}>
            {item.status === 'loading' && spinner}
            {item.status === 'error' && (
              <span className="kx-import__line">{item.errorMessage || text('超限', 'Exceeds limit')}</span>
            )}
            {item.status === 'pending' && item.kind === 'file' && <CheckIcon size={14} />}
          </span>
          <Button
            type="text"
            size="small"
            aria-label={text('删除', 'Delete')}
            icon={<TrashIcon size={14} />}
            disabled={isLocked}
            onClick={() => onRemove(item)}
          />
        </li>
      ))}
    </ul>
  );
}
