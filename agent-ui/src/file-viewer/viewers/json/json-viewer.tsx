import { parseJson } from '@shared/untyped-input';
import { useEffect, useState } from 'react';
import { useDecodedText } from '../../decoding/use-decoded-text';
import { useRendererLoading } from '../../use-renderer-loading';
import type { ContentViewerProps, ViewerComponent } from '../../viewer-props';
import type { EmitSelection } from '../../viewer-selection';
import { CodeViewer } from '../code/code-viewer';
import { buildJsonDocument, type JsonRecord, splitJsonLines } from './json-records';
import { JsonTree, type JsonTreeSettings } from './json-tree';

export interface JsonViewerOptions {
  wrap?: boolean;
  /** With `wrap`, longer strings are shortened until the user expands them. */
  stringPreviewLength?: number;
}

interface JsonViewProps {
  viewer: ContentViewerProps;
  settings: JsonTreeSettings;
}

/** Containers at `expandDepth` and below start folded. */
export function createJsonViewerComponent(
  expandDepth = Infinity,
  emitSelection?: EmitSelection,
  { wrap = false, stringPreviewLength = 0 }: JsonViewerOptions = {},
): ViewerComponent<ContentViewerProps> {
  const shortensStrings = wrap && Number.isInteger(stringPreviewLength) && stringPreviewLength > 0;
  const settings = {
    expandDepth,
    wrap,
    stringLimit: shortensStrings ? stringPreviewLength : Infinity,
    emitSelection,
  };
  return (props) => {
    const isCutOffDocument = props.admission.mode === 'partial' && !isJsonLinesFile(props);
    const View = props.viewMode === 'source' || isCutOffDocument ? JsonSource : JsonPreview;
    return <View viewer={props} settings={settings} />;
  };
}

function JsonSource({ viewer, settings }: JsonViewProps) {
  return <CodeViewer {...viewer} options={{ language: 'json' }} emitSelection={settings.emitSelection} />;
}

function JsonPreview({ viewer, settings }: JsonViewProps) {
  const isJsonLines = isJsonLinesFile(viewer);
  const { text, loading, error } = useDecodedText(viewer.content, viewer.admission);
  const records = useJsonRecords(loading ? undefined : text, isJsonLines);
  // After a read failure, the code viewer ends the preview with the download view.
  if (error || records === 'invalid') return <JsonSource viewer={viewer} settings={settings} />;
  return <LoadedTree viewer={viewer} settings={settings} text={text} records={records} />;
}

interface LoadedTreeProps extends JsonViewProps {
  text: string;
  records: JsonRecord[] | undefined;
}

function LoadedTree({ viewer, settings, text, records }: LoadedTreeProps) {
  useRendererLoading(viewer.onLoadingChange, !records);
  return (
    records && (
      <JsonTree
        viewer={viewer}
        settings={settings}
        text={text}
        records={records}
        isJsonLines={isJsonLinesFile(viewer)}
      />
    )
  );
}

function useJsonRecords(text: string | undefined, isJsonLines: boolean) {
  const [parsed, setParsed] = useState<{ text: string; records: JsonRecord[] | 'invalid' }>();
  useEffect(() => {
    if (text === undefined) return;
    if (isJsonLines) return setParsed({ text, records: splitJsonLines(text) });
    if (text.trim() && parseJson(text) === undefined) return setParsed({ text, records: 'invalid' });
    const controller = new AbortController();
    void buildJsonDocument(text, controller.signal, (record) => setParsed({ text, records: [record] }));
    return () => controller.abort();
  }, [text, isJsonLines]);
  return parsed?.text === text ? parsed?.records : undefined;
}

function isJsonLinesFile({ fileType, fileName = '' }: ContentViewerProps): boolean {
  return fileType === 'jsonl' || /\.jsonl$/i.test(fileName);
}
