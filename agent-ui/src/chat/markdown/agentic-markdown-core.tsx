import './markdown.css';
import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import { classNames } from '@ui-base/text/class-names';
import { useImperativeHandle, useMemo, useRef } from 'react';
import { useAgenticLocale } from '../texts/agentic-locale';
import { defaultSlots } from './elements/default-slots';
import { defaultMarkdownCopy, type MarkdownCopy } from './markdown-copy';
import type { AgenticMarkdownCoreProps } from './markdown-props';
import { textSlotsToInsertedElements } from './pipeline/inserted-elements';
import { enhancedCopyHandler } from './render/enhanced-copy';
import type { TreeContext } from './render/render-slot';
import { renderMarkdownChildren } from './render/render-tree';
import { SelectionKeeper } from './render/selection-keeper';
import { inSlices } from './render/slices';
import { tableSpilloverProps } from './render/table-spillover';
import { insertTailMarkers } from './render/tail-markers';
import { useEqualValue, useStableCallbacks } from './render/use-stable-props';
import { MarkdownRenderContext, MarkdownSlotsContext } from './render-context';
import { useMarkdownPipeline } from './use-markdown-pipeline';
import { useProgressReports } from './use-progress-reports';
import { useSmoothText } from './use-smooth-text';

const RIGHT_TO_LEFT = /[\u0591-\u07ff\ufb1d-\ufdfd\ufe70-\ufefc]/;
/** From this length on, slices outside the viewport aren't laid out. In a chat that would make the list jitter. */
const LARGE_DOCUMENT_LENGTH = 100_000;

/** The markdown renderer without the slots that are loaded on demand. */
export function AgenticMarkdownCore({
  ref,
  markdown,
  className,
  style,
  theme,
  smooth,
  showIndicator = false,
  showEllipsis = false,
  parsing,
  sourcePlugins,
  astPlugins,
  insertedElements = [],
  textSlots = [],
  tableSpillover,
  autoFitRTL,
  enhancedCopy,
  translate,
  eventCallbacks = {},
  slots,
  allowedLinkProtocols,
  linkPolicy,
  imageOptions,
  mermaidOptions,
  codeBarConfig,
  showCodeLineNumbers,
  defaultCodeBlockExpanded,
  adjacentCodeAsGroup,
  forceBrInterSpacing,
  catchSlotsError,
  renderHtml,
  renderRawHtml,
  renderDataSlot,
  onAstChange,
  onHop,
  onFinished,
  ...div
}: AgenticMarkdownCoreProps) {
  const root = useRef<HTMLDivElement>(null);
  const { getPrefixCls, resolvedTheme: mode } = useViewerConfig();
  const prefix = getPrefixCls('markdown');
  const catalog = useAgenticLocale().messages.markdownStream as Partial<MarkdownCopy> | undefined;
  const renderContext = useEqualValue({
    mode,
    prefix,
    translate: { ...defaultMarkdownCopy, ...catalog, ...translate },
  });

  const { text, flushCursor } = useSmoothText(markdown, smooth);
  useImperativeHandle(ref, () => ({ getRootElement: () => root.current, flushSmoothCursor: flushCursor }), [
    flushCursor,
  ]);

  const insertions = useEqualValue({ insertedElements, textSlots, source: textSlots.length ? markdown : '' });
  const allInserted = useMemo(
    () => [
      ...insertions.insertedElements,
      ...textSlotsToInsertedElements(insertions.source, insertions.textSlots),
    ],
    [insertions],
  );
  const result = useMarkdownPipeline(text, allInserted, {
    ...parsing,
    sourcePlugins,
    astPlugins,
    allowedLinkProtocols,
    enableDataSlot: renderDataSlot !== undefined,
  });
  useProgressReports(root, result, { markdown, shownText: text }, { onAstChange, onHop, onFinished });

  const allSlots = useEqualValue({ ...defaultSlots, ...slots });
  const options = useEqualValue({
    slots: allSlots,
    eventCallbacks: useStableCallbacks(eventCallbacks),
    insertedElements: allInserted,
    allowedLinkProtocols,
    linkPolicy,
    imageOptions,
    mermaidOptions,
    codeBarConfig,
    showCodeLineNumbers,
    defaultCodeBlockExpanded,
    adjacentCodeAsGroup,
    forceBrInterSpacing,
    catchSlotsError,
    renderHtml,
    renderRawHtml,
    renderDataSlot,
  });
  const treeContext = useMemo<TreeContext>(() => ({ ...options, rendered: new WeakMap() }), [options]);
  const content = useMemo(() => {
    const tree = insertTailMarkers(result.htmlAst, { showEllipsis, showIndicator });
    return inSlices(renderMarkdownChildren(tree.children, treeContext, []), `${prefix}__slice`);
  }, [result, showEllipsis, showIndicator, treeContext, prefix]);

  const spillover = tableSpilloverProps(tableSpillover);
  return (
    <div
      aria-busy={!result.complete || undefined}
      {...div}
      {...spillover.attributes}
      ref={root}
      data-markdown-root=""
      dir={autoFitRTL && RIGHT_TO_LEFT.test(text) ? 'rtl' : 'ltr'}
      className={classNames(
        prefix,
        mode === 'dark' && `${prefix}--dark`,
        theme === 'tarvessa' && `${prefix}--theme-tarvessa`,
        parsing?.autoSpacing !== false && `${prefix}--auto-spacing`,
        text.length >= LARGE_DOCUMENT_LENGTH && `${prefix}--large`,
        className,
      )}
      style={{ ...style, ...spillover.variables }}
      onCopy={enhancedCopy ? enhancedCopyHandler : div.onCopy}
    >
      <MarkdownRenderContext value={renderContext}>
        <MarkdownSlotsContext value={allSlots}>
          <SelectionKeeper root={root}>{content}</SelectionKeeper>
        </MarkdownSlotsContext>
      </MarkdownRenderContext>
    </div>
  );
}
