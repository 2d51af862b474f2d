/*
 * Lists a task's source directories in one cell: the first few as links with a folder icon, and
 * the rest as a count. The caller may replace the icon with its own image. No sources give a dash.
 */
import './cells.css';
import { FolderIcon } from '@renderer/components/icons/line-icons';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useTranslate } from '../frame/text-contexts';
import { UriLink } from './uri-link';

interface SourceDirectoryTagsProps {
  sources: readonly string[];
  /** The sources beyond this many are summed up in one tag. */
  visibleCount?: number;
  folderIconSrc?: string;
  onOpenUri?(uri: string): void;
}

export function SourceDirectoryTags({
  sources,
  visibleCount = 1,
  folderIconSrc,
  onOpenUri,
}: SourceDirectoryTagsProps) {
  const { t } = useTranslate();
  if (sources.length === 0) return '-';
  // At least one source is shown, even for a count of 0 or less, and fractions are rounded down,
  // so 2.7 shows two.
  const shown = sources.slice(0, Math.max(1, Math.floor(visibleCount)));
  // Five sources with the default count show one link and "+4". The tooltip on that tag lists all
  // five, not just the hidden ones.
  const count = sources.length - shown.length;
  return (
    <span className="kx-compile-sources">
      {shown.map((uri) => (
        <span key={uri} className="kx-compile-cell">
          {folderIconSrc ? (
            <img src={folderIconSrc} alt="" width={14} height={14} />
          ) : (
            <FolderIcon size={14} />
          )}
          <UriLink uri={uri} onOpen={onOpenUri} />
        </span>
      ))}
      {count > 0 && (
        <Tooltip className="kx-compile-lines" content={sources.join('\n')}>
          <button type="button" className="kx-compile-cell">
            {t('compile_more_sources', { count }, '+{count}')}
          </button>
        </Tooltip>
      )}
    </span>
  );
}
