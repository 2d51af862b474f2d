import { ValueStore } from '@ui-base/state/value-store';
import { normalizeLineBreaks } from '@ui-base/text/split-lines';
import type { AnalyticsEmitter } from '@workspace-ui/analytics/analytics-emitter';
import { errorCategory, startOperationTimer } from '@workspace-ui/analytics/user-operation';
import { isAbortLikeError } from '@workspace-ui/client/aborted-request';
import { mayHaveArrived } from '@workspace-ui/client/kx-client-error';
import type { DraftStore } from '@workspace-ui/context/draft-store';
import type { WriteOutcome } from '@workspace-ui/context/write-outcomes-context';
import { translate } from '@workspace-ui/i18n/translate';
import { errorMessageText } from '@workspace-ui/notices/requests/error-ids';
import {
  DocumentChangedError,
  type EditableDocument,
  type FileEditingCapability,
  type InitialAnnotation,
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
  /** Stays above the editor while the user types. */
  problem?: DocumentChangedError | 'save-unanswered';
  /** The last save wrote the text but created no version. */
  versionNotCreated?: boolean;
}

/** One stay in the editor. A late result is dropped when its run is no longer the current one. */
interface Run {
  capability: FileEditingCapability;
  fileName: string;
  /** The server's text, unless a save had no certain end. */
  baseline?: string;
  sent: readonly string[];
  /** The latest save. */
  attempt?: Attempt;
  /** The user has agreed to lose the draft, but is still in the editor. */
  isAbandoned?: boolean;
  answerNote?(note: string | undefined): void;
}

interface Attempt {
  /** Aborts when the user no longer waits. */
  waiting: AbortController;
  ended?: Promise<unknown>;
  isOverdue?: boolean;
}

/** After this time the user can go on editing. */
const ANSWER_LIMIT_MS = 30_000;

const IDLE: EditingState = { phase: 'idle', draft: '', dirty: false };

/**
 * Loads, holds and saves the draft of one file. A draft is saved through the capability that loaded it. The
 * store has a copy until the text is saved or given up.
 */
export class EditingSession {
  readonly state = new ValueStore(IDLE);
  readonly #emit: AnalyticsEmitter['emit'];
  readonly #drafts: DraftStore | undefined;
  readonly #tellOutcome: (outcome: WriteOutcome) => void;
  #run: Run | undefined;

  /** `tellOutcome` gets the end of a save for which the user didn't wait. */
  constructor(
    emit: AnalyticsEmitter['emit'],
    drafts?: DraftStore,
    tellOutcome: (outcome: WriteOutcome) => void = () => {},
  ) {
    this.#emit = emit;
    this.#drafts = drafts;
    this.#tellOutcome = tellOutcome;
  }

  /** Continues the draft that an earlier session has left, if there is one. */
  async start(
    capability: FileEditingCapability,
    source: PreviewSource,
    initialAnnotation?: InitialAnnotation,
  ): Promise<void> {
    if (this.#run) return;
    const run: Run = { capability, fileName: source.fileName, sent: [] };
    this.#run = run;
    this.state.set({ ...IDLE, phase: 'loading' });
    try {
      const kept = await readFileDraft(this.#drafts, capability.keptDrafts?.address);
      if (this.#run !== run) return;
      if (kept) capability.keptDrafts?.restore(kept.document);
      const document = kept?.document ?? (await loadDocument(capability, source));
      if (this.#run !== run) return;
      if (!document) return this.#cancel(IDLE);
      run.sent = kept?.sent ?? [];
      run.baseline = run.sent.length ? undefined : normalizeLineBreaks(document.content);
      const draft = kept?.draft ?? document.content;
      const dirty = kept !== undefined;
      this.state.set({ ...IDLE, phase: 'editing', draft, dirty, document, initialAnnotation });
      this.#emit('file_preview_edit_start');
      if (kept) this.#checkKeptDraft(run);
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

  /** Replaces the draft by the text that is stored now. A failure leaves the draft as it is. */
  async loadLatest(source: PreviewSource): Promise<void> {
    const run = this.#run;
    if (!run || this.state.getSnapshot().phase !== 'editing') return;
    this.#update({ phase: 'loading', saveFailure: undefined });
    try {
      const document = await loadDocument(run.capability, source);
      if (this.#run !== run) return;
      if (!document) return this.#update({ phase: 'editing' });
      run.sent = [];
      run.attempt = undefined;
      run.baseline = normalizeLineBreaks(document.content);
      const { content: draft } = document;
      this.#update({ phase: 'editing', document, draft, dirty: false, problem: undefined });
      this.#keepDraft(run);
    } catch (reason) {
      if (this.#run === run) this.#update({ phase: 'editing', saveFailure: { reason } });
    }
  }

  /** Gives the draft back while a save still runs. Returns false if none does. */
  stopWaiting(): boolean {
    const run = this.#run;
    if (!run?.attempt || this.state.getSnapshot().phase !== 'saving') return false;
    this.#update({ phase: 'editing', problem: 'save-unanswered', dirty: true });
    run.attempt.waiting.abort();
    return true;
  }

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

  /** Resolves or rejects with the latest save. */
  readonly whenSaved = async (): Promise<void> => {
    await this.#run?.attempt?.ended;
  };

  /** Continues the save that asked for a note. Without a note, the save is given up. */
  finishVersionNote(note?: string): void {
    this.#run?.answerNote?.(note);
  }

  /**
   * The user agrees to lose the draft. The copy in the store stays until the editor really closes. A draft that is
   * being saved isn't lost.
   */
  abandon(): void {
    if (this.#run && this.state.getSnapshot().phase !== 'saving') this.#run.isAbandoned = true;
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
    const { capability, baseline, sent } = run;
    const { draft } = this.state.getSnapshot();
    const timer = startOperationTimer();
    const attempt: Attempt = { waiting: new AbortController() };
    const { signal } = attempt.waiting;
    run.attempt = attempt;
    run.baseline = undefined;
    run.sent = [...new Set([...sent, draft])];
    this.#update({ phase: 'saving', saveFailure: undefined, problem: undefined });
    this.#keepDraft(run);
    this.#emit('file_preview_save_submit', () => ({ operation_id: timer.operation_id }));
    const limit = setTimeout(() => {
      attempt.isOverdue = true;
      if (this.#run === run && run.attempt === attempt) this.stopWaiting();
    }, ANSWER_LIMIT_MS);

    let versionNotCreated: boolean;
    try {
      const saving = capability.save(draft, { note, sent, signal });
      attempt.ended = saving;
      const result = await saving;
      versionNotCreated = result?.warning === 'version-not-created';
    } catch (reason) {
      this.#emit('file_preview_save_fail', () => ({ ...timer.finish(), error_kind: errorCategory(reason) }));
      if (run.attempt === attempt) this.#endFailedSave(run, attempt, reason, { baseline, sent });
      return false;
    } finally {
      clearTimeout(limit);
    }

    this.#emit('file_preview_save_success', () => ({
      ...timer.finish(),
      version_status: versionNotCreated ? 'not-created' : 'unknown',
    }));
    if (run.attempt !== attempt) return false;
    if (this.#run !== run || signal.aborted) {
      void this.#endLateSave(run, draft);
      return false;
    }
    this.#run = undefined;
    this.#forgetDraft(run);
    this.state.set({ ...IDLE, versionNotCreated });
    capability.onSave?.(draft);
    return true;
  }

  #endFailedSave(run: Run, attempt: Attempt, reason: unknown, before: Pick<Run, 'baseline' | 'sent'>): void {
    if (!mayHaveArrived(reason)) Object.assign(run, before);
    const isAborted = isAbortLikeError(reason);
    if (this.#run !== run) {
      if (!isAborted && !run.isAbandoned) this.#tellOutcome(lateFailure(run.fileName, reason));
      return;
    }
    const isChanged = reason instanceof DocumentChangedError;
    const isUnanswered = isAborted && attempt.isOverdue;
    this.#update({
      phase: 'editing',
      dirty: this.#isDirty(run),
      problem: isChanged ? reason : isUnanswered ? 'save-unanswered' : undefined,
      saveFailure: isAborted || isChanged ? undefined : { reason },
    });
    this.#keepDraft(run);
  }

  /** The user has meanwhile gone on typing or left the file. */
  async #endLateSave(run: Run, draft: string): Promise<void> {
    this.#tellOutcome(lateSuccess(run.fileName));
    if (this.#run === run) {
      run.baseline = normalizeLineBreaks(draft);
      this.#update({ dirty: this.#isDirty(run), problem: undefined });
      return this.#keepDraft(run);
    }
    const kept = await readFileDraft(this.#drafts, run.capability.keptDrafts?.address);
    // The file may have been edited again since.
    if (kept?.draft === draft) this.#forgetDraft(run);
  }

  /** The file may have changed since the draft was kept. */
  #checkKeptDraft(run: Run): void {
    run.capability.keptDrafts?.check?.(run.sent).catch((problem) => {
      const isLatest = this.#run === run && !run.attempt;
      if (isLatest && problem instanceof DocumentChangedError) this.#update({ problem });
    });
  }

  #isDirty({ baseline }: Run): boolean {
    return normalizeLineBreaks(this.state.getSnapshot().draft) !== baseline;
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

const lateSuccess = (name: string): WriteOutcome => ({
  ok: true,
  text: translate('file_preview_late_save', '“{name}”已保存', { name }),
});

const lateFailure = (name: string, reason: unknown): WriteOutcome => ({
  ok: false,
  text: translate('file_preview_late_save_failed', '“{name}”保存失败：{reason}', {
    name,
    reason: errorMessageText(reason),
  }),
});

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
