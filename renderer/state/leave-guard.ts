import { draftArchive } from '@renderer/platform/draft-archive';
import { hasLongWork, hasUnfinishedWork, unfinishedWork } from '@renderer/platform/unfinished-work';
import { ValueStore } from '@ui-base/state/value-store';
import type { AddLeavingWork, LeavingWork } from '@workspace-ui/context/leaving-context';
import type { FileBrowserHandle } from '@workspace-ui/modules/file-browser/state/file-browser-props';

/** Asks once about everything that a step would take away. */
export interface LeaveQuestion {
  /** A machine that is deleted, together with its connections. */
  machineName?: string;
  /** Drafts that are deleted with their connection. */
  draftCount: number;
  /** Imports are cut off that still have something to send. */
  cutsImport: boolean;
  /** The open file has unsaved changes. */
  losesText: boolean;
  /** The server hasn't saved the latest messages of a conversation yet. */
  losesMessages?: boolean;
  answer(agreed: boolean): void;
}

interface Removal {
  profileIds: readonly string[];
  /** One of these connections is the active one. */
  isInUse: boolean;
  machineName?: string;
}

const NO_LOSSES = { draftCount: 0, cutsImport: false, losesText: false };

/** How long running saves and an unfinished answer may delay a change of connection. */
const FINISH_LIMIT_MS = 3000;

/** Asks the user before a step takes away unsaved text or running work, whichever page it comes from. */
export class LeaveGuard {
  /** The mounted file browser, whose editor may hold a draft. */
  readonly browserRef: { current: FileBrowserHandle | null } = { current: null };
  /** The open question, if any. Unsaved text alone is the file browser's own question. */
  readonly question = new ValueStore<LeaveQuestion | undefined>(undefined);
  #isEditing = false;
  readonly #work = new Set<LeavingWork>();
  #isDirty = false;

  /** These batches run in the main process. Another connection stops only those that sync something. */
  constructor(
    private readonly isSyncing: () => boolean = () => false,
    private readonly isInstalling: () => boolean = () => false,
  ) {}

  /** Whether a text is open in the editor, which then must not be interrupted. */
  get isEditing(): boolean {
    return this.#isEditing;
  }

  readonly noteEditing = (isEditing: boolean, isDirty: boolean): void => {
    this.#isEditing = isEditing;
    this.#isDirty = isDirty;
  };

  readonly addWork: AddLeavingWork = (work) => {
    this.#work.add(work);
    return () => this.#work.delete(work);
  };

  /**
   * Resolves to false when the user stays, and else when the workspace can be left without losing its work. Imports
   * go on while the connection stays.
   */
  confirmLeave({ keepsConnection = false } = {}): Promise<boolean> {
    return this.#confirm({ draftCount: 0, cutsImport: !keepsConnection && this.#isImporting() });
  }

  /** Like `confirmLeave`, for connections that are deleted with their drafts. Always asks before it deletes a machine. */
  async confirmRemoval({ profileIds, isInUse, machineName }: Removal): Promise<boolean> {
    const counts = await Promise.all(profileIds.map((id) => draftArchive.count(id)));
    const draftCount = counts.reduce((sum, count) => sum + count, 0);
    return this.#confirm({ machineName, draftCount, cutsImport: isInUse && this.#isImporting() }, isInUse);
  }

  async #confirm(losses: Omit<LeaveQuestion, 'losesText' | 'answer'>, isLeaving = true): Promise<boolean> {
    const isAsked = losses.machineName !== undefined || losses.draftCount > 0 || losses.cutsImport;
    if (isAsked && !(await this.#ask({ ...losses, losesText: isLeaving && this.#isDirty }))) return false;
    if (!isLeaving) return true;
    if ((await this.browserRef.current?.confirmLeave(isAsked)) === false) return false;
    if (!(await this.#finishWork())) return false;
    return !this.#hasUnsavedWork() || this.#ask({ ...NO_LOSSES, losesMessages: true });
  }

  #isImporting(): boolean {
    return hasLongWork() || this.isSyncing();
  }

  #hasUnsavedWork(): boolean {
    return [...this.#work].some((work) => work.isUnsaved?.());
  }

  /** Opens a question in place of an earlier one, and resolves to its answer. */
  #ask(question: Omit<LeaveQuestion, 'answer'>): Promise<boolean> {
    this.question.getSnapshot()?.answer(false);
    return new Promise((resolve) => {
      const answer = (agreed: boolean) => {
        this.question.set(undefined);
        resolve(agreed);
      };
      this.question.set({ ...question, answer });
    });
  }

  /** Resolves to false if something has failed that would be lost. */
  async #finishWork(): Promise<boolean> {
    const finish = async () => {
      const ends = await Promise.allSettled([...this.#work].map(({ finish: finishOne }) => finishOne()));
      await unfinishedWork();
      return ends.every((end) => end.status === 'rejected' || end.value !== false);
    };
    const limit = new Promise<boolean>((resolve) => setTimeout(resolve, FINISH_LIMIT_MS, true));
    return Promise.race([finish(), limit]);
  }

  /**
   * Makes the browser ask before the window closes or reloads, if that would end work or hide a draft. Returns
   * a function that stops it.
   */
  watchClosing(): () => void {
    const onBeforeUnload = (event: BeforeUnloadEvent) => {
      void draftArchive.flush();
      const isLosing = this.#isDirty || draftArchive.hasUnstored || this.#hasUnsavedWork();
      if (isLosing || hasUnfinishedWork() || this.isSyncing() || this.isInstalling()) event.preventDefault();
    };
    const onPageHide = () => void draftArchive.flush();
    window.addEventListener('beforeunload', onBeforeUnload);
    window.addEventListener('pagehide', onPageHide);
    return () => {
      window.removeEventListener('beforeunload', onBeforeUnload);
      window.removeEventListener('pagehide', onPageHide);
    };
  }
}
