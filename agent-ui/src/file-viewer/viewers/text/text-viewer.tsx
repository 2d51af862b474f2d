import { useEffect } from 'react';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { useDecodedText } from '../../decoding/use-decoded-text';
import { useRendererLoading } from '../../use-renderer-loading';
import type { ContentViewerProps, ViewerComponent } from '../../viewer-props';
import type { EmitSelection } from '../../viewer-selection';
import { SourceLines } from '../code/source-lines';

export interface TextViewerOptions {
  showLineNumbers?: boolean;
  wrap?: boolean;
}

interface TextViewerProps extends ContentViewerProps {
  options: TextViewerOptions;
  emitSelection?: EmitSelection;
}

export function createTextViewerComponent(
  options: TextViewerOptions,
  emitSelection?: EmitSelection,
): ViewerComponent<ContentViewerProps> {
  return (props) => <TextViewer {...props} options={options} emitSelection={emitSelection} />;
}

function TextViewer({
  options: { showLineNumbers = true, wrap = false },
  emitSelection,
  ...viewer
}: TextViewerProps) {
  const { admission, content, fallbackToDownload, fileName, onLoadingChange, theme } = viewer;
  const block = `${useViewerPrefix()}-text`;
  const { text, loading, error } = useDecodedText(content, admission);
  useRendererLoading(onLoadingChange, loading);
  useEffect(() => {
    if (!error) return;
    console.error('TextViewer failed to decode content', error);
    // An empty view would pass for an empty file.
    fallbackToDownload('decode-failed');
  }, [error, fallbackToDownload]);

  return (
    <section
      className={block}
      aria-label={fileName}
      aria-busy={loading}
      data-file-viewer-text=""
      data-theme={theme}
      data-wrap={wrap}
    >
      <SourceLines
        viewer={viewer}
        block={block}
        text={loading ? undefined : text}
        showLineNumbers={showLineNumbers}
        emitSelection={emitSelection}
      />
    </section>
  );
}
