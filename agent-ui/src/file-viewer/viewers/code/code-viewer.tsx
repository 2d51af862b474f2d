/*
 * Shows a decoded source file by joining three parts: the text from the decoding hook, the colours
 * from `LineColors` and the rows from `SourceLines`. The text and language determine the colour
 * object, which this component owns and must dispose of because it may hold a worker. Loading and
 * decoding failures are passed on to the host through the viewer's callbacks.
 */
import { useEffect, useMemo } from 'react';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { useDecodedText } from '../../decoding/use-decoded-text';
import { useRendererLoading } from '../../use-renderer-loading';
import type { ContentViewerProps, ViewerComponent } from '../../viewer-props';
import type { EmitSelection } from '../../viewer-selection';
import { pickCodeLanguage } from './code-languages';
import { LineColors } from './line-colors';
import { SourceLines } from './source-lines';

export interface CodeViewerOptions {
  /** A grammar key; by default it follows from the file name. */
  language?: string;
  showLineNumbers?: boolean;
}

interface CodeViewerProps extends ContentViewerProps {
  options?: CodeViewerOptions;
  emitSelection?: EmitSelection;
}

/**
 * Each call creates a new component type, and React remounts the viewer when the type changes. So
 * call it once per load, not while rendering.
 */
export function createCodeViewerComponent(
  options: CodeViewerOptions,
  emitSelection?: EmitSelection,
): ViewerComponent<ContentViewerProps> {
  return (props) => <CodeViewer {...props} options={options} emitSelection={emitSelection} />;
}

/** Shows source code with line numbers and syntax colours. The adapter has loaded the grammar. */
export function CodeViewer({ options = {}, emitSelection, ...viewer }: CodeViewerProps) {
  const { admission, content, fallbackToDownload, fileName, onLoadingChange, theme } = viewer;
  const block = `${useViewerPrefix()}-code`;
  const { text, loading, error } = useDecodedText(content, admission);
  useRendererLoading(onLoadingChange, loading);
  // Runs after the commit, because the callback ends the preview and must not be called during
  // render.
  useEffect(() => {
    if (error) fallbackToDownload('decode-failed');
  }, [error, fallbackToDownload]);

  const language = pickCodeLanguage(fileName, options.language);
  // The constructor tokenises the head of the text, so the object is kept until the text or
  // language changes. Its identity also tells the line groups whether their colours are current.
  const colors = useMemo(() => (language ? new LineColors(text, language) : undefined), [text, language]);
  // Ends the worker of the previous colours when they are replaced, and that of the last ones on
  // unmount.
  useEffect(() => () => colors?.dispose(), [colors]);

  // While loading, `SourceLines` gets `undefined` instead of a text and so renders no rows,
  // whereas an empty file has one empty row.
  return (
    <section
      className={block}
      aria-label={fileName}
      aria-busy={loading}
      data-file-viewer-code=""
      data-language={language ?? 'plain'}
      data-theme={theme}
    >
      <SourceLines
        viewer={viewer}
        block={block}
        text={loading ? undefined : text}
        showLineNumbers={options.showLineNumbers ?? true}
        colors={colors}
        emitSelection={emitSelection}
      />
    </section>
  );
}
