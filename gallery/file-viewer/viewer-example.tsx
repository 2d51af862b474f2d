/*
 * Runs the file viewer over a switchable list of files and shows what it reports. The chosen index
 * picks a source and its annotations, and the viewer's selection comes back into state to be
 * printed as JSON. A file picked from disk joins the list and is shown at once. Sample files can
 * be made from plain text with the helper at the end.
 */
import './viewer-example.css';
import { FileViewer } from '@agent-ui/file-viewer/file-viewer';
import { sourceFileName } from '@agent-ui/file-viewer/readers/source-details';
import type { AdapterFactory } from '@agent-ui/file-viewer/viewer-adapter';
import type { ViewerAnnotation, ViewerSelection } from '@agent-ui/file-viewer/viewer-selection';
import type { ViewerSource } from '@agent-ui/file-viewer/viewer-source';
import { Button } from '@ui-base/controls/primitives/button';
import { useUiLocale } from '@ui-base/language/locale-context';
import { Segmented } from 'antd';
import { useRef, useState } from 'react';
import { say } from '../family';

export interface ExampleFile {
  source: ViewerSource;
  annotations?: readonly ViewerAnnotation[];
}

interface ViewerExampleProps {
  /** Keep the list stable: a new one restarts the preview. */
  adapters: readonly AdapterFactory[];
  files: readonly ExampleFile[];
}

/** A file viewer with its toolbar, annotations and selections on. The current selection is printed below it. */
export function ViewerExample({ adapters, files: examples }: ViewerExampleProps) {
  const locale = useUiLocale();
  // The file input is hidden, so the button opens its dialog through this ref.
  const pickerRef = useRef<HTMLInputElement>(null);
  // The prop is just the starting value. A later change to it is not taken over, and the files
  // added by the user stay in the list.
  const [files, setFiles] = useState(examples);
  const [index, setIndex] = useState(0);
  const [selection, setSelection] = useState<ViewerSelection | null>(null);
  // Undefined when the list is empty, in which case no viewer is rendered.
  const file = files[index];

  function open(picked: File | undefined): void {
    // The change event can come without a file, and then the list stays as it is.
    if (!picked) return;
    setFiles([...files, { source: { kind: 'file', file: picked } }]);
    // `files` is still this render's list, so its length is the index of the entry just added:
    // after nine samples, the first picked file gets index 9.
    setIndex(files.length);
  }

  return (
    <div className="viewer-example" data-file-keys="">
      <div className="viewer-example__files">
        <Segmented
          size="small"
          value={index}
          options={files.map(({ source }, value) => ({ value, label: sourceFileName(source) }))}
          onChange={setIndex}
        />
        <Button size="small" onClick={() => pickerRef.current?.click()}>
          {say('打开文件', 'Open a file')}
        </Button>
        <input ref={pickerRef} type="file" hidden onChange={(event) => open(event.target.files?.[0])} />
      </div>
      <div className="viewer-example__frame">
        {file && (
          <FileViewer
            adapters={adapters}
            source={file.source}
            annotations={file.annotations}
            locale={locale}
            onSelectionChange={setSelection}
          />
        )}
      </div>
      <output className="viewer-example__selection">{selection && JSON.stringify(selection.payload)}</output>
    </div>
  );
}

export function textSource(name: string, text: string): ViewerSource {
  // The encoder writes UTF-8, so Chinese text takes more bytes than it has characters.
  return { kind: 'bytes', name, bytes: new TextEncoder().encode(text) };
}
