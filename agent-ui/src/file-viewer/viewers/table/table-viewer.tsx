import '../../paged/paged-viewer.css';
import './table-viewer.css';
import { useEffect, useState } from 'react';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { useRendererLoading } from '../../use-renderer-loading';
import type { ContentViewerProps } from '../../viewer-props';
import type { EmitSelection } from '../../viewer-selection';
import { useGrid } from './use-grid';
import type { ShownPart, WorkbookSnapshot } from './workbook-snapshot';

interface TableViewerProps {
  viewer: ContentViewerProps<WorkbookSnapshot>;
  emitSelection?: EmitSelection;
}

export function createTableViewerComponent(emitSelection?: EmitSelection) {
  return (viewer: ContentViewerProps<WorkbookSnapshot>) => (
    <TableViewer viewer={viewer} emitSelection={emitSelection} />
  );
}

function TableViewer({ viewer, emitSelection }: TableViewerProps) {
  const block = `${useViewerPrefix()}-table`;
  const { isPartial, shown, warnings } = viewer.prepared;
  const [container, setContainer] = useState<HTMLElement | null>(null);
  useEffect(() => (container ? letTabLeave(container) : undefined), [container]);
  const status = useGrid(container, viewer, emitSelection);
  useRendererLoading(viewer.onLoadingChange, status === 'loading');

  return (
    <section className={block} aria-label={viewer.fileName} lang="zh-CN" data-file-viewer-table>
      {isPartial && (
        <p className={`${block}__partial-notice`}>文件较大，仅展示{describeShownPart(shown)}内容</p>
      )}
      {warnings.includes('formula-cache-missing') && (
        <p className={`${block}__warning`}>部分公式没有缓存结果，当前显示公式文本</p>
      )}
      <div ref={setContainer} className={`${block}__container`} />
      {status === 'failed' && (
        <p className={`${block}__error`} role="alert">
          表格加载失败
        </p>
      )}
    </section>
  );
}

function describeShownPart({ rows, columns, sheets }: ShownPart): string {
  const parts = [
    [rows, '行'],
    [columns, '列'],
    [sheets, '个工作表'],
  ] as const;
  return parts
    .flatMap(([count, unit]) => (count === undefined ? [] : `前 ${count.toLocaleString('en-US')} ${unit}`))
    .join('、');
}

/** The grid would use Tab to move between cells and so trap the keyboard. This listener comes before its own. */
function letTabLeave(container: HTMLElement): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Tab' && container.contains(event.target as Node)) event.stopImmediatePropagation();
  };
  window.addEventListener('keydown', onKeyDown, true);
  return () => window.removeEventListener('keydown', onKeyDown, true);
}
