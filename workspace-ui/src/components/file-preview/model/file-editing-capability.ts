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

/** Thrown by a save when someone else has changed the stored text since it was loaded. */
export class DocumentChangedError extends Error {
  override readonly name = 'DocumentChangedError';
}

/** Lets a draft outlive the editor and the page. */
interface KeptDrafts {
  /** The file's address, in one spelling. */
  address: string;
  /** Continues with a document that was loaded earlier. Returns it as `loadDocument` would now. */
  restore(document: EditableDocument): EditableDocument;
  /** Rejects with a `DocumentChangedError` if a save of the restored draft would. */
  check?(document: EditableDocument, sent: readonly string[]): Promise<void>;
}

export interface SaveResult {
  /** The document from which the next save starts. By default the earlier one, with the saved text. */
  document?: EditableDocument;
  /** The text was saved, but without a new version. */
  warning?: 'version-not-created';
  /** The host tells the success itself while the file is open. */
  isAnnounced?: boolean;
}

interface SaveOptions {
  /** The document to which the draft belongs. */
  document: EditableDocument;
  note?: string;
  /** Earlier texts whose saves had no certain end. The server may hold one of them by now. */
  sent?: readonly string[];
  /** Aborts when the user no longer waits. Then nothing more is sent, but a text that was sent may arrive. */
  signal?: AbortSignal;
}

/** How the preview panel loads and saves a file. Without a loader, the draft is the source's own text. */
export interface FileEditingCapability {
  loadDocument?(source: PreviewSource): Promise<EditableDocument>;
  /** Used when `loadDocument` is absent. */
  loadContent?(source: PreviewSource): Promise<string>;
  save(draft: string, options: SaveOptions): Promise<SaveResult | undefined>;
  /** Called when the editor has closed after a save. */
  onSave?(draft: string): void;
  /** Called with the last draft when the editor closes in any other way. */
  onCancel?(draft: string): void;
  promptForVersionNote?: boolean;
  keptDrafts?: KeptDrafts;
}
