import type { ViewerHandle } from '@agent-ui/file-viewer/viewer-handle';
import type { EditorAnnotation, InitialAnnotation } from '../model/file-editing-capability';
import type { PreviewSource } from '../model/preview-source';

export interface CodeEditorProps {
  draft: string;
  annotations?: readonly EditorAnnotation[];
  /** Read once, when the editor is created. */
  initialAnnotation?: InitialAnnotation;
  readOnlySuffix?: string;
  /** Chooses the language for syntax colours. */
  source: Pick<PreviewSource, 'fileName' | 'fileType'>;
  /** The editor is read-only during a save. */
  saving: boolean;
  onChange(text: string): void;
  /** The editor offers to show a line, as a viewer does. */
  onHandleChange(handle: ViewerHandle | null): void;
}
