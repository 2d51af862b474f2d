import type { ImportTaskStatus } from '@shared/data-plane';
import { forEachConcurrently } from '@shared/for-each-concurrently';
import { wait } from '@shared/wait';
import { ValueStore } from '@ui-base/state/value-store';
import { messageOf } from './message-of';

/** "sent" means on its way to the server, and "processing" that the server is indexing it. */
export type ImportItemStatus = 'waiting' | 'leftOut' | 'sent' | 'processing' | 'done' | 'failed';

export interface ImportItem {
  id: string;
  /** Names the item in lists and messages. */
  name: string;
  /** The address that the item will have, if sending it could replace something there. */
  uri?: string;
  isFolder?: boolean;
  /** In bytes. */
  size?: number;
  /**
   * Hands the item to the server. Rejects with the reason for a refusal, or with an `UnansweredError`. After a long
   * upload, `checkAddress` rejects if somebody else has written to the item's address meanwhile.
   */
  send(signal: AbortSignal, checkAddress: () => Promise<void>): Promise<SentItem>;
}

/** No response came, so the server may have accepted the item all the same. */
export class UnansweredError extends Error {}

export interface SentItem {
  uri?: string;
  /** The task that finishes the import. Without one, it is finished. */
  taskId?: string;
}

export interface ImportItemState extends SentItem {
  item: ImportItem;
  status: ImportItemStatus;
  /** Why the item failed. */
  reason?: string;
  /** The server may have accepted the failed item all the same. */
  isUnanswered?: boolean;
}

export interface ImportRunSnapshot {
  items: readonly ImportItemState[];
  isEnded: boolean;
}

/** The treatment of items whose addresses are taken. "cancel" sends nothing at all. */
export type ReplaceDecision = 'replace' | 'leaveOut' | 'cancel';

export interface ImportRunOptions {
  items: readonly ImportItem[];
  /** The directory that the items go to. */
  target: string;
  /**
   * The addresses that may be written without a question. The run adds its own, so that a failed item can be
   * repeated with the same set.
   */
  ownUris?: Set<string>;
  texts: ImportRunTexts;
  /** Rejects if the server can't tell. */
  exists(uri: string): Promise<boolean>;
  /** Asks the user once for all items. */
  askToReplace(taken: readonly ImportItem[]): Promise<ReplaceDecision>;
  /** Resolves to "elsewhere" while another connection or space is in use, which can't be asked about the task. */
  getTaskStatus(taskId: string): Promise<ImportTaskStatus | 'elsewhere'>;
}

/** The reasons that the run finds out by itself. */
interface ImportRunTexts {
  failed: string;
  unanswered: string;
  taskLost: string;
  takenMeanwhile: string;
}

type TaskAnswer = 'running' | 'ended' | 'none';

const SENT_AT_A_TIME = 3;
const LOOKS_AT_A_TIME = 6;

const BASE_TIME_LIMIT_MS = 60_000;
const SLOWEST_BYTES_PER_MS = 50;

const FIRST_PAUSE_MS = 600;
const LONGEST_PAUSE_MS = 10_000;
const PAUSE_GROWTH = 1.3;
const GIVE_UP_AFTER_MS = 15 * 60_000;

const timeLimitFor = (bytes = 0): number => BASE_TIME_LIMIT_MS + bytes / SLOWEST_BYTES_PER_MS;

/** One import from its start to the end of the last task. It needs no dialog, and never rejects. */
export class ImportRun extends ValueStore<ImportRunSnapshot> {
  /** Names the run's notice. */
  readonly id = crypto.randomUUID();
  readonly target: string;
  readonly ownUris: Set<string>;
  /** Resolves once the server has accepted or refused every item. */
  readonly sent: Promise<ImportRunSnapshot>;
  /** Resolves once every task has ended too. */
  readonly ended: Promise<ImportRunSnapshot>;
  readonly #options: ImportRunOptions;

  constructor(options: ImportRunOptions) {
    super({ items: options.items.map((item) => ({ item, status: 'waiting' })), isEnded: false });
    this.#options = options;
    this.target = options.target;
    this.ownUris = options.ownUris ?? new Set();
    this.sent = this.#sendAll();
    this.ended = this.#followTasks();
  }

  /** Whether something would be lost if the connection changed now. */
  get isSending(): boolean {
    const { items, isEnded } = this.getSnapshot();
    return !isEnded && items.some(({ status }) => status === 'waiting' || status === 'sent');
  }

  /** Looks at what stands at the addresses. Resolves to false if the user cancels. */
  async #settleTaken(): Promise<boolean> {
    const { exists, askToReplace } = this.#options;
    const taken: ImportItem[] = [];
    await forEachConcurrently(this.#withStatus('waiting'), LOOKS_AT_A_TIME, async ({ item }) => {
      if (item.uri === undefined || this.ownUris.has(item.uri)) return;
      try {
        if (await exists(item.uri)) taken.push(item);
      } catch (error) {
        this.#fail(item, error);
      }
    });
    if (taken.length === 0) return true;
    const decision = await askToReplace(taken);
    for (const item of taken) {
      if (decision === 'leaveOut') this.#update(item, { status: 'leftOut' });
      if (decision === 'replace') this.ownUris.add(item.uri!);
    }
    return decision !== 'cancel';
  }

  async #sendAll(): Promise<ImportRunSnapshot> {
    if (!(await this.#settleTaken())) return this.getSnapshot();
    const waiting = this.#withStatus('waiting').map(({ item }) => item);
    await forEachConcurrently(waiting, SENT_AT_A_TIME, (item) => this.#send(item));
    return this.getSnapshot();
  }

  async #send(item: ImportItem): Promise<void> {
    this.#update(item, { status: 'sent' });
    const timeout = new AbortController();
    const reason = new Error(this.#options.texts.unanswered);
    let timer = setTimeout(() => timeout.abort(reason), timeLimitFor(item.size));
    const isTooLate = new Promise<never>((_, reject) => {
      // The item's own rejection comes first if there is one, because it says more.
      timeout.signal.addEventListener('abort', () => {
        timer = setTimeout(() => reject(new UnansweredError(reason.message)));
      });
    });
    try {
      const sent = await Promise.race([item.send(timeout.signal, () => this.#checkAddress(item)), isTooLate]);
      if (item.uri) this.ownUris.add(item.uri);
      this.#update(item, { ...sent, status: sent.taskId ? 'processing' : 'done' });
    } catch (error) {
      if (error instanceof UnansweredError && item.uri) this.ownUris.add(item.uri);
      this.#fail(item, error);
    } finally {
      clearTimeout(timer);
    }
  }

  async #checkAddress({ uri }: ImportItem): Promise<void> {
    if (uri === undefined || this.ownUris.has(uri)) return;
    if (await this.#options.exists(uri)) throw new Error(this.#options.texts.takenMeanwhile);
  }

  /** Asks for all tasks together, and less often while nothing changes. */
  async #followTasks(): Promise<ImportRunSnapshot> {
    let isSending = true;
    const sent = this.sent.then(() => {
      isSending = false;
    });
    let pause = FIRST_PAUSE_MS;
    let lastAnswer = performance.now();
    while (isSending || this.#withStatus('processing').length > 0) {
      await (isSending ? Promise.race([wait(pause), sent]) : wait(pause));
      const tasks = this.#withStatus('processing');
      const answers: TaskAnswer[] = [];
      await forEachConcurrently(tasks, SENT_AT_A_TIME, async (task) => answers.push(await this.#check(task)));
      if (tasks.length === 0 || answers.some((answer) => answer !== 'none')) lastAnswer = performance.now();
      if (performance.now() - lastAnswer > GIVE_UP_AFTER_MS) {
        for (const { item } of tasks) this.#fail(item, new Error(this.#options.texts.taskLost));
      }
      pause = answers.includes('ended') ? FIRST_PAUSE_MS : Math.min(pause * PAUSE_GROWTH, LONGEST_PAUSE_MS);
    }
    this.set({ ...this.getSnapshot(), isEnded: true });
    return this.getSnapshot();
  }

  async #check({ item, taskId, uri }: ImportItemState): Promise<TaskAnswer> {
    const { getTaskStatus, texts } = this.#options;
    const task = await getTaskStatus(taskId!).catch(() => undefined);
    if (task === 'elsewhere') return 'running';
    if (task?.isMissing) this.#fail(item, new Error(texts.taskLost));
    else if (!task?.ok) return 'none';
    else if (task.state === 'completed') this.#update(item, { status: 'done', uri: task.uri || uri });
    else if (task.state === 'failed') this.#fail(item, new Error(task.detail));
    else return 'running';
    return 'ended';
  }

  #withStatus(wanted: ImportItemStatus): ImportItemState[] {
    return this.getSnapshot().items.filter(({ status }) => status === wanted);
  }

  #fail(item: ImportItem, error: unknown): void {
    const reason = messageOf(error) || this.#options.texts.failed;
    this.#update(item, { status: 'failed', reason, isUnanswered: error instanceof UnansweredError });
  }

  #update(item: ImportItem, changes: Partial<ImportItemState>): void {
    const { items, isEnded } = this.getSnapshot();
    this.set({ isEnded, items: items.map((each) => (each.item === item ? { ...each, ...changes } : each)) });
  }
}
