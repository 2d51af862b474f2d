import { ValueStore } from '@ui-base/state/value-store';
import { normalizeLineBreaks } from '@ui-base/text/split-lines';
import type { AnalyticsEmitter } from '@workspace-ui/analytics/analytics-emitter';
import { errorCategory, startOperationTimer } from '@workspace-ui/analytics/user-operation';
import { isAbortLikeError } from '@workspace-ui/client/aborted-request';
import type { DraftStore } from '@workspace-ui/context/draft-store';
import type {
  EditableDocument,
  FileEditingCapability,
  InitialAnnotation,
} from '../model/file-editing-capability';
import type { PreviewSource } from '../model/preview-source';
import { readFileDraft, writeFileDraft } from './file-draft';

export interface EditingState {
  phase: 'idle' | 'loading' | 'load-failed' | 'editing' | 'asking-note' | 'saving';
  draft: string;
  dirty: boolean;
  /** The document as it was loaded. */
  document?: EditableDocument;
  initialAnnotation?: InitialAnnotation;
  loadError?: unknown;
  saveFailure?: { reason: unknown };
  /** The last save wrote the text but created no version. */
  versionNotCreated?: boolean;
}

/** One stay in the editor. A late result is dropped when its run is no longer the current one. */
interface Run {
  capability: FileEditingCapability;
  baseline: string;
  sent: readonly string[];
  /** The user has agreed to lose the draft, but is still in the editor. */
  isAbandoned?: boolean;
  answerNote?(note: string | undefined): void;
}

const IDLE: EditingState = { phase: 'idle', draft: '', dirty: false };

/**
 * Loads, holds and saves the draft of one file. A draft is saved through the capability that loaded it. The
 * store has a copy until the text is saved or given up.
 */
export class EditingSession {
  readonly state = new ValueStore(IDLE);
  readonly #emit: AnalyticsEmitter['emit'];
  readonly #drafts: DraftStore | undefined;
  #run: Run | undefined;

  constructor(emit: AnalyticsEmitter['emit'], drafts?: DraftStore) {
    this.#emit = emit;
    this.#drafts = drafts;
  }

  /** Continues the draft that an earlier session has left, if there is one. */
  async start(
    capability: FileEditingCapability,
    source: PreviewSource,
    initialAnnotation?: InitialAnnotation,
  ): Promise<void> {
    if (this.#run) return;
    const run: Run = { capability, baseline: '', sent: [] };
    this.#run = run;
    this.state.set({ ...IDLE, phase: 'loading' });
    try {
      const kept = await readFileDraft(this.#drafts, capability.keptDrafts?.address);
      if (this.#run !== run) return;
      if (kept) capability.keptDrafts?.restore(kept.document);
      const document = kept?.document ?? (await loadDocument(capability, source));
      if (this.#run !== run) return;
      if (!document) return this.#cancel(IDLE);
      run.baseline = normalizeLineBreaks(document.content);
      run.sent = kept?.sent ?? [];
      const draft = kept?.draft ?? document.content;
      const dirty = kept !== undefined;
      this.state.set({ ...IDLE, phase: 'editing', draft, dirty, document, initialAnnotation });
      this.#emit('file_preview_edit_start');
    } catch (loadError) {
      if (this.#run === run) this.#cancel({ ...IDLE, phase: 'load-failed', loadError });
    }
  }

  readonly updateDraft = (draft: string): void => {
    if (!this.#run) return;
    this.#run.isAbandoned = false;
    this.#update({ draft, dirty: normalizeLineBreaks(draft) !== this.#run.baseline, saveFailure: undefined });
    this.#keepDraft(this.#run);
  };

  /** Resolves to true when the draft was written and the editor has closed. */
  async save(): Promise<boolean> {
    const run = this.#run;
    if (!run || this.state.getSnapshot().phase !== 'editing') return false;
    if (!run.capability.promptForVersionNote) return this.#write(run);

    const note = await new Promise<string | undefined>((resolve) => {
      run.answerNote = resolve;
      this.#update({ phase: 'asking-note' });
    });
    if (this.#run !== run) return false;
    if (note !== undefined) return this.#write(run, note);
    this.#update({ phase: 'editing' });
    return false;
  }

  /** Continues the save that asked for a note. Without a note, the save is given up. */
  finishVersionNote(note?: string): void {
    this.#run?.answerNote?.(note);
  }

  /** The user agrees to lose the draft. The copy in the store stays until the editor really closes. */
  abandon(): void {
    if (this.#run) this.#run.isAbandoned = true;
  }

  /** The user leaves the editor without saving. */
  discard(): void {
    this.abandon();
    const wasOpen = this.state.getSnapshot().document !== undefined;
    this.close();
    if (wasOpen) this.#emit('file_preview_edit_cancel');
  }

  /** The file is no longer shown. */
  close(): void {
    this.#cancel(IDLE);
  }

  async #write(run: Run, note?: string): Promise<boolean> {
    const { capability } = run;
    const { draft } = this.state.getSnapshot();
    const timer = startOperationTimer();
    this.#update({ phase: 'saving', saveFailure: undefined });
    run.sent = [...new Set([...run.sent, draft])];
    this.#keepDraft(run);
    this.#emit('file_preview_save_submit', () => ({ operation_id: timer.operation_id }));

    let versionNotCreated: boolean;
    try {
      const result = await (note === undefined ? capability.save(draft) : capability.save(draft, note));
      versionNotCreated = result?.warning === 'version-not-created';
    } catch (reason) {
      if (this.#run !== run) return false;
      this.#emit('file_preview_save_fail', () => ({ ...timer.finish(), error_kind: errorCategory(reason) }));
      this.#update({ phase: 'editing', saveFailure: isAbortLikeError(reason) ? undefined : { reason } });
      return false;
    }
    if (this.#run !== run) return false;

    this.#emit('file_preview_save_success', () => ({
      ...timer.finish(),
      version_status: versionNotCreated ? 'not-created' : 'unknown',
    }));
    this.#run = undefined;
    this.#forgetDraft(run);
    this.state.set({ ...IDLE, versionNotCreated });
    capability.onSave?.(draft);
    return true;
  }

  #cancel(next: EditingState): void {
    const run = this.#run;
    const { draft } = this.state.getSnapshot();
    this.#run = undefined;
    if (run?.isAbandoned) this.#forgetDraft(run);
    this.state.set(next);
    run?.answerNote?.(undefined);
    run?.capability.onCancel?.(draft);
  }

  #keepDraft(run: Run): void {
    const { keptDrafts } = run.capability;
    const { document, draft, dirty } = this.state.getSnapshot();
    if (!this.#drafts || !keptDrafts || !document) return;
    if (dirty) writeFileDraft(this.#drafts, keptDrafts.address, { document, draft, sent: run.sent });
    else this.#drafts.remove(keptDrafts.address);
  }

  #forgetDraft({ capability }: Run): void {
    if (capability.keptDrafts) this.#drafts?.remove(capability.keptDrafts.address);
  }

  #update(change: Partial<EditingState>): void {
    this.state.set({ ...this.state.getSnapshot(), ...change });
  }
}

async function loadDocument(
  capability: FileEditingCapability,
  source: PreviewSource,
): Promise<EditableDocument | undefined> {
  if (capability.loadDocument) return capability.loadDocument(source);
  const content = await (capability.loadContent
    ? capability.loadContent(source)
    : (source.content ?? source.file?.text()));
  return content === undefined ? undefined : { content };
}
