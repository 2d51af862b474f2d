import '../../paged/paged-viewer.css';
import './word-viewer.css';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { type PagedViewerOptions, resolvePagedOptions } from '../../paged/paged-options';
import { useRendererLoading } from '../../use-renderer-loading';
import type { ContentViewerProps } from '../../viewer-props';
import type { EmitSelection } from '../../viewer-selection';
import type { PreparedWord } from './prepare-word';
import { ShadowContentView } from './shadow-content';
import { useWordDocument } from './use-word-document';
import { useWordInteraction } from './use-word-interaction';
import { WordLayoutView } from './word-layout-view';

interface WordViewerProps {
  viewer: ContentViewerProps<PreparedWord>;
  options: PagedViewerOptions;
  emitSelection?: EmitSelection;
}

const NOTICES = {
  layout: '版式、字体、分页或复杂对象可能与原文件不一致',
  reading: '仅保证内容可读，不保留原始分页和精确布局',
};

export function createWordViewerComponent(given: Partial<PagedViewerOptions>, emitSelection?: EmitSelection) {
  const options = resolvePagedOptions(given, 'continuous');
  return (viewer: ContentViewerProps<PreparedWord>) => (
    <WordViewer viewer={viewer} options={options} emitSelection={emitSelection} />
  );
}

function WordViewer({ viewer, options, emitSelection }: WordViewerProps) {
  const block = `${useViewerPrefix()}-word`;
  const { mode, layout, reading, fallbackReason } = useWordDocument(viewer);
  const shown = layout ?? reading;
  useRendererLoading(viewer.onLoadingChange, !shown);
  useWordInteraction(shown?.root, mode, viewer.annotations, emitSelection);

  return (
    <section
      className={block}
      aria-label={viewer.fileName}
      data-file-viewer-word
      data-initial-fit={options.initialFit}
      data-page-flow={options.pageFlow}
      data-document-backdrop={options.documentBackdrop}
    >
      {fallbackReason && (
        <p className={`${block}__degrade-notice`} role="status" lang="zh-CN">
          版式预览异常（{fallbackReason}），已自动切换到阅读模式
        </p>
      )}
      {layout && <WordLayoutView layout={layout} options={options} locale={viewer.locale} toolbar={viewer} />}
      {reading && (
        <div className={`${block}__reading`}>
          <ShadowContentView content={reading} />
        </div>
      )}
      <p className={`${block}__notice`} lang="zh-CN">
        {NOTICES[mode]}
      </p>
    </section>
  );
}
