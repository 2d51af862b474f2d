import type { PreviewSource } from './preview-source';

/** A passage that the editor marks, found by its exact wording. */
export interface EditorAnnotation {
  matchText: string;
  description: string;
  /** Shown in place of the description. */
  reason?: string;
}

/** Where the cursor starts: at the passage with this wording, or at the offset that `locate` returns. */
export type InitialAnnotation =
  string | { locate(text: string, annotations: readonly EditorAnnotation[]): number | undefined };

export interface EditableDocument {
  content: string;
  annotations?: readonly EditorAnnotation[];
  /** Shown after the text, and not editable. */
  readOnlySuffix?: string;
  /** For `KeptDrafts.restore`. Must be structured-cloneable. */
  origin?: unknown;
}

/** Lets a draft outlive the editor and the page. */
interface KeptDrafts {
  /** The file's address, in one spelling. */
  address: string;
  /** Continues with a document that was loaded earlier, as if `loadDocument` had just returned it. */
  restore(document: EditableDocument): void;
}

interface SaveResult {
  /** The text was saved, but without a new version. */
  warning?: 'version-not-created';
}

/** How the preview panel loads and saves a file. Without a loader, the draft is the source's own text. */
export interface FileEditingCapability {
  loadDocument?(source: PreviewSource): Promise<EditableDocument>;
  /** Used when `loadDocument` is absent. */
  loadContent?(source: PreviewSource): Promise<string>;
  save(draft: string, note?: string): Promise<SaveResult | undefined>;
  onSave?(draft: string): void;
  /** Called with the last draft when an editing session ends without a save. */
  onCancel?(draft: string): void;
  promptForVersionNote?: boolean;
  keptDrafts?: KeptDrafts;
}
