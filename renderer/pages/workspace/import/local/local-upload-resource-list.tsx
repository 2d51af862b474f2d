import '../flow/import-item-list.css';
import { CheckIcon, FileIcon, FolderIcon, TrashIcon } from '@renderer/components/icons/line-icons';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { Button } from 'antd';
import { useLocalUploadPresentation } from './local-upload-presentation';
import type { LocalUploadResourceItem } from './sources/local-upload-item';

interface LocalUploadResourceListProps {
  items: readonly LocalUploadResourceItem[];
  /** Adds a row that says a selection is still being read. */
  showsPlaceholder: boolean;
  isLocked: boolean;
  onRemove(item: LocalUploadResourceItem): void;
}

interface LocalUploadItemProps {
  item: LocalUploadResourceItem;
  isLocked: boolean;
  onRemove(): void;
}

/** The gathered files and folders, error rows first. */
export function LocalUploadResourceList({
  items,
  showsPlaceholder,
  isLocked,
  onRemove,
}: LocalUploadResourceListProps) {
  const { translate } = useLocalUploadPresentation();
  const rows = items.toSorted((a, b) => Number(hasFailed(b)) - Number(hasFailed(a)));
  const reading = translate('reading_local_files', {}, '正在读取本地文件...');
  return (
    <ul className="kx-upload__list">
      {showsPlaceholder && (
        <li className="kx-upload__placeholder">
          <Spinner />
          <span role="status" className="kx-import__line" title={reading}>
            {reading}
          </span>
        </li>
      )}
      {rows.map((item) => (
        <LocalUploadItem key={item.id} item={item} isLocked={isLocked} onRemove={() => onRemove(item)} />
      ))}
    </ul>
  );
}

const hasFailed = ({ status }: LocalUploadResourceItem) => status === 'error' || status === 'failed';

function LocalUploadItem({ item, isLocked, onRemove }: LocalUploadItemProps) {
  const { translate, renderItemIcon, renderDeleteIcon } = useLocalUploadPresentation();
  const { kind, status, relativePath } = item;
  const Icon = kind === 'directory' ? FolderIcon : FileIcon;
  return (
    <li data-status={status}>
      {renderItemIcon?.({ kind, isError: hasFailed(item), className: 'kx-upload__icon' }) ?? (
        <Icon size={16} />
      )}
      <span className="kx-import__line" title={relativePath}>
        {relativePath}
      </span>
      <span className="kx-upload__status">
        <ItemStatus item={item} />
      </span>
      <Button
        type="text"
        size="small"
        aria-label={translate('delete', {}, '删除')}
        icon={renderDeleteIcon?.('kx-upload__icon') ?? <TrashIcon size={14} />}
        disabled={isLocked}
        onClick={onRemove}
      />
    </li>
  );
}

function ItemStatus({ item: { kind, status, errorMessage } }: { item: LocalUploadResourceItem }) {
  const { translate } = useLocalUploadPresentation();
  if (status === 'loading') return <Spinner />;
  if (status === 'pending') return kind === 'file' && <CheckIcon size={14} />;
  const reason = errorMessage || translate('over_limit', {}, '超限');
  return (
    <span className="kx-import__line" title={reason}>
      {reason}
    </span>
  );
}

function Spinner() {
  const { translate } = useLocalUploadPresentation();
  return (
    <span role="img" aria-label={translate('processing', {}, '处理中')}>
      <LoadingIcon />
    </span>
  );
}
