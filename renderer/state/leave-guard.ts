import { draftArchive } from '@renderer/platform/draft-archive';
import { hasLongWork, hasUnfinishedWork, unfinishedWork } from '@renderer/platform/unfinished-work';
import { ValueStore } from '@ui-base/state/value-store';
import type { AddLeavingWork, LeavingWork } from '@workspace-ui/context/leaving-context';
import type { FileBrowserHandle } from '@workspace-ui/modules/file-browser/state/file-browser-props';

/** Asks whether a connection may be deleted together with its drafts. */
export interface RemovalQuestion {
  draftCount: number;
  isInUse: boolean;
  answer(agreed: boolean): void;
}

/** Asks whether imports may be cut off that still have something to send. */
export interface InterruptionQuestion {
  answer(agreed: boolean): void;
}

/** How long running saves and an unfinished answer may delay a change of connection. */
const FINISH_LIMIT_MS = 3000;

/** Asks the user before unsaved text is taken away, whichever page the change comes from. */
export class LeaveGuard {
  /** The mounted file browser, whose editor may hold a draft. */
  readonly browserRef: { current: FileBrowserHandle | null } = { current: null };
  /** The open questions, if any. */
  readonly removal = new ValueStore<RemovalQuestion | undefined>(undefined);
  readonly interruption = new ValueStore<InterruptionQuestion | undefined>(undefined);
  #isEditing = false;
  readonly #work = new Set<LeavingWork>();
  #isDirty = false;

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

  /** Resolves to false when the user stays, and else when the workspace can be left without losing its work. */
  async confirmLeave(): Promise<boolean> {
    if ((await this.browserRef.current?.confirmLeave()) === false) return false;
    return this.#confirmInterruption();
  }

  /** Like `confirmLeave`, for a connection that is deleted with its drafts. */
  async confirmRemoval(profileId: string, isInUse: boolean): Promise<boolean> {
    const draftCount = await draftArchive.count(profileId);
    if (!draftCount) return !isInUse || this.confirmLeave();
    const isAgreed = await ask(this.removal, { draftCount, isInUse });
    return isAgreed && (!isInUse || this.#confirmInterruption());
  }

  /** Asks about imports, which can take minutes, and gives other work the time to end. */
  async #confirmInterruption(): Promise<boolean> {
    if (hasLongWork() && !(await ask(this.interruption, {}))) return false;
    await this.#finishWork();
    return true;
  }

  async #finishWork(): Promise<void> {
    const finish = async () => {
      await Promise.allSettled([...this.#work].map(({ finish: finishOne }) => finishOne()));
      await unfinishedWork();
    };
    await Promise.race([finish(), new Promise((resolve) => setTimeout(resolve, FINISH_LIMIT_MS))]);
  }

  /**
   * Makes the browser ask before the window closes or reloads, if that would end work or hide a draft. Returns
   * a function that stops it.
   */
  watchClosing(isBatchRunning: () => boolean): () => void {
    const onBeforeUnload = (event: BeforeUnloadEvent) => {
      void draftArchive.flush();
      const isUnsaved = this.#isDirty || [...this.#work].some((work) => work.isUnsaved?.());
      if (isUnsaved || hasUnfinishedWork() || isBatchRunning()) event.preventDefault();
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

/** Opens a question in place of an earlier one, and resolves to its answer. */
function ask<Question extends InterruptionQuestion>(
  open: ValueStore<Question | undefined>,
  question: Omit<Question, 'answer'>,
): Promise<boolean> {
  open.getSnapshot()?.answer(false);
  return new Promise((resolve) => {
    const answer = (agreed: boolean) => {
      open.set(undefined);
      resolve(agreed);
    };
    open.set({ ...question, answer } as Question);
  });
}
