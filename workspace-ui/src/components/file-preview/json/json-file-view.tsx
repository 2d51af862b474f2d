import type { LoadedViewer } from '@agent-ui/file-viewer/viewer-adapter';
import type { ContentViewerProps } from '@agent-ui/file-viewer/viewer-props';
import { useLayoutEffect } from 'react';
import type { JsonFoldModel } from './json-fold-model';
import { JsonPreview } from './json-preview';
import type { SessionMessage } from './session-messages';
import { SessionMessagesView } from './session-messages-view';

export interface PreparedJson {
  messages?: readonly SessionMessage[];
  preview?: JsonFoldModel;
}

interface JsonFileViewProps {
  JsonViewer: LoadedViewer['Component'];
  viewerProps: ContentViewerProps<PreparedJson>;
}

export function createJsonFileView(JsonViewer: LoadedViewer['Component']) {
  return (props: ContentViewerProps<PreparedJson>) => (
    <JsonFileView JsonViewer={JsonViewer} viewerProps={props} />
  );
}

/** Shows a conversation or a folding preview where one was prepared, and otherwise the general JSON viewer. */
function JsonFileView({ JsonViewer, viewerProps }: JsonFileViewProps) {
  const { prepared, viewMode, fileName, fileType } = viewerProps;
  const { onLoadingChange, onViewerStateChange, registerHandle } = viewerProps;
  const messages = viewMode === 'source' ? undefined : prepared.messages;
  const preview = viewMode === 'source' || fileType !== 'json' ? undefined : prepared.preview;
  const isOwnView = Boolean(messages || preview);
  useLayoutEffect(() => {
    if (!isOwnView) return;
    onLoadingChange(null);
    onViewerStateChange({ viewMode: 'preview' });
  }, [isOwnView, onLoadingChange, onViewerStateChange]);

  if (messages) return <SessionMessagesView messages={messages} />;
  if (preview) {
    return (
      <JsonPreview
        model={preview}
        fileName={fileName}
        registerHandle={registerHandle}
        onViewerStateChange={onViewerStateChange}
      />
    );
  }
  return <JsonViewer {...viewerProps} prepared={undefined} />;
}
