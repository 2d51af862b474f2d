/*
 * Takes a typed line from input to finished record: `execute` adds a pending record, dispatches
 * the line, and completes the record with a result, a failure or a cancellation. Subscribers see
 * one immutable-style state object, while a separate mutable run carries the flags that decide how
 * the end is reported. Each way of ending passes through `#end`, which frees the store for the
 * next command. An abort ends the run immediately, and whatever the dispatch brings later is
 * ignored. Commands are ignored until `start` has been called.
 */
import { thrownMessage } from '@shared/thrown-values';
import { type Observable, ValueStore } from '@ui-base/state/value-store';
import { isReadRequest } from '@workspace-ui/client/is-read-request';
import type { ApiRequest, KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { KxClientError } from '@workspace-ui/client/kx-client-error';
import type { WriteOutcome } from '@workspace-ui/context/write-outcomes-context';
import { attachSpansToData } from '@workspace-ui/monitoring/data-spans';
import { bindingOf, clientWithin } from '@workspace-ui/monitoring/instrument-client';
import { regionBinding, type Span, startSpan } from '@workspace-ui/monitoring/span';
import { endNoticeOf } from '@workspace-ui/notices/use-end-notice';
import { writeFailureNotice } from '@workspace-ui/notices/write-failure';
import type { TrackedTask, TrackingOptions } from '@workspace-ui/tasks/task-tracker';
import type { CommandOptions } from '../catalogue/command-options';
import { type DispatchResult, dispatchCommand } from '../dispatch/dispatch-command';
import { isClearCommand } from '../grammar/is-clear-command';
import {
  appendCommandHistory,
  type CommandHistoryEntry,
  clearCommandHistory,
  loadCommandHistory,
} from './command-history-storage';
import { cancelledResult, errorResult, type RecordOutcome, type StoredRecord } from './stored-record';
import type { CommandOperation, CommandTelemetry } from './use-command-telemetry';

export interface CommandConsoleState {
  records: readonly StoredRecord[];
  history: readonly CommandHistoryEntry[];
  /** The text in the input. */
  command: string;
  isExecuting: boolean;
  /** Why the last command failed, and its line. */
  error?: unknown;
  /**
   * `retry` runs this line again. It stays unset after a cancellation.
   */
  failedCommand?: string;
}

export interface CommandStoreOptions {
  client: KxClient;
  requestOptions?: RequestOptions;
  /**
   * The returned key goes into the record's `taskKeys`, by which the task's status is looked up
   * for display.
   */
  track?(task: TrackedTask, options?: TrackingOptions): string;
  telemetry?: CommandTelemetry;
  /** Tells the end of a write after the user has left the console. */
  tellOutcome?(outcome: WriteOutcome): void;
  /** Without a key, the history stays in memory. */
  historyKey?: string;
}

/**
 * The command in progress. The object is changed in place while it runs, and `#end` reads the
 * flags last, so they must be set before the run ends.
 */
interface Run extends CommandHistoryEntry {
  controller: AbortController;
  /** The server may have carried out a part of the command. */
  isWriting?: boolean;
  /** The record is no longer on screen. */
  isLeft?: boolean;
  operation?: CommandOperation;
  span?: Span;
}

/** How much of a command a notice shows. */
const SHOWN_LENGTH = 60;

/**
 * Spread into an update to reset both fields, since `#update` keeps whatever a change does not
 * name.
 */
const NO_FAILURE = { error: undefined, failedCommand: undefined };

/** Runs one command at a time, and keeps the records, the history and the input text. */
export class CommandStore implements Observable<CommandConsoleState> {
  readonly #state = new ValueStore<CommandConsoleState>({
    records: [],
    history: [],
    command: '',
    isExecuting: false,
  });
  readonly subscribe = this.#state.subscribe;
  readonly getSnapshot = this.#state.getSnapshot;
  readonly #options: CommandStoreOptions;
  #isStarted = false;
  /**
   * The number of commands begun, which makes record ids unique within this store.
   */
  #count = 0;
  #running?: Run;

  constructor(options: CommandStoreOptions) {
    this.#options = options;
  }

  /** Returns a function that stops the store and aborts its command, unless that is writing. */
  start(): () => void {
    const { historyKey } = this.#options;
    this.#isStarted = true;
    // Once a command has run, a restart keeps the history in memory instead of loading it again.
    if (historyKey && this.#count === 0) this.#update({ history: loadCommandHistory(historyKey) });
    return () => {
      this.#isStarted = false;
      if (this.#running?.isWriting) this.#running.isLeft = true;
      else this.#running?.controller.abort();
    };
  }

  /** Call before the console goes away: a write may end before that, and its record would go unseen. */
  readonly leave = async (): Promise<void> => {
    // Marks a run that has not written yet as well; `#end` reports it only if it has become a
    // write by then.
    if (this.#running) this.#running.isLeft = true;
  };

  readonly setCommand = (command: string): void => this.#update({ command });

  /** Resolves when the command has ended. Failures go to its record, so this never rejects. */
  async execute(text = this.getSnapshot().command, options?: CommandOptions): Promise<void> {
    const line = text.trim();
    // A line that comes while another command runs is dropped, not queued. This holds for the
    // clear command too.
    if (!this.#isStarted || this.#running || !line) return;
    if (isClearCommand(line)) return this.clear();

    const { client, requestOptions = {} } = this.#options;
    const run = this.#begin(line);
    // The host's own signal can end the command as well as `cancel`.
    const signal = AbortSignal.any([
      run.controller.signal,
      ...(requestOptions.signal ? [requestOptions.signal] : []),
    ]);
    // Ends the record without waiting for the dispatch, which may settle much later or ignore the
    // abort.
    const onAbort = () => {
      run.span?.finish('cancelled', 'user-cancel');
      this.#end(run, cancelledResult());
    };
    // A signal that is already aborted fires no event, so the listener would never run and the
    // record would stay pending.
    if (signal.aborted) return onAbort();
    signal.addEventListener('abort', onAbort);
    try {
      const watched = notingWrites(run, run.span ? clientWithin(client, run.span) : client);
      const result = await dispatchCommand(line, watched, { ...requestOptions, signal }, options);
      // After an abort the run has already ended and another may have begun. Handling the answer
      // would overwrite the cancelled record and release the store under the new command.
      if (!signal.aborted) this.#answer(run, result);
    } catch (error) {
      if (!signal.aborted) this.#fail(run, error, errorResult(error));
    } finally {
      // The host's signal may outlive the command; a later abort would otherwise turn a finished
      // record into a cancelled one.
      signal.removeEventListener('abort', onAbort);
    }
  }

  retry(options?: CommandOptions): Promise<void> {
    // The empty string matters: undefined would select the default parameter and run the text in
    // the input instead.
    return this.execute(this.getSnapshot().failedCommand ?? '', options);
  }

  readonly cancel = (): void => {
    this.#running?.operation?.cancel();
    // The abort listener runs synchronously, so the record has ended when this returns.
    this.#running?.controller.abort();
  };

  clear(preserveHistory = false): void {
    const { historyKey } = this.#options;
    // Must be set before `cancel`, which ends the run synchronously. A cancelled write is then
    // reported through `tellOutcome`, because its record is about to vanish.
    if (this.#running) this.#running.isLeft = true;
    this.cancel();
    let { history } = this.getSnapshot();
    // The stored history may survive a failed removal, so the state takes what
    // `clearCommandHistory` says is left.
    if (!preserveHistory) history = historyKey ? clearCommandHistory(historyKey) : [];
    this.#update({ ...NO_FAILURE, records: [], command: '', history });
  }

  #begin(command: string): Run {
    const { client, telemetry, historyKey } = this.#options;
    const { records, history } = this.getSnapshot();
    const entry = { id: `command-${++this.#count}`, command, createdAtMs: Date.now() };
    const run = {
      ...entry,
      controller: new AbortController(),
      operation: telemetry?.begin(),
      span: startDispatchSpan(client),
    };
    // The stored list may include commands from other windows, so it replaces the one in memory.
    // If there is no key or the write fails, the entry is added to the list in memory.
    const stored = historyKey ? appendCommandHistory(historyKey, entry) : undefined;
    this.#running = run;
    this.#update({
      ...NO_FAILURE,
      command: '',
      isExecuting: true,
      history: stored ?? [...history, entry],
      records: [...records, { ...entry, status: 'pending' }],
    });
    return run;
  }

  /**
   * A result can arrive normally and still report an error. Its content is then kept for display,
   * but the record fails and the line can be retried.
   */
  #answer(run: Run, { tasks = [], failed, ...shown }: DispatchResult): void {
    if (failed) {
      const message = 'The result reports an error';
      const error = new KxClientError({ code: 'UNKNOWN', message, responseBody: { status: 'error' } });
      this.#fail(run, error, { ...shown, status: 'error' });
      return;
    }
    const { span } = run;
    // Without `track` the list of keys is empty, and the record keeps its own status.
    const taskKeys = tasks.flatMap((task) => this.#options.track?.(task, { parent: span }) ?? []);
    if (span?.finish()) attachSpansToData(span.binding, shown.content, [span]);
    run.operation?.success(taskKeys);
    this.#end(run, { ...shown, status: 'success', taskKeys });
  }

  #fail(run: Run, error: unknown, outcome: RecordOutcome): void {
    run.span?.finish('failed');
    run.operation?.fail(error);
    this.#end(run, outcome, { error, failedCommand: run.command });
  }

  #end(run: Run, outcome: RecordOutcome, failure?: Partial<CommandConsoleState>): void {
    const { id, command, isWriting, isLeft } = run;
    // Cleared before the state changes, so that a subscriber told of the end can already start the
    // next command.
    this.#running = undefined;
    // Both flags are needed: a read has changed nothing worth reporting, and a write still on
    // screen shows its end in its record.
    if (isWriting && isLeft) {
      this.#options.tellOutcome?.(describeOutcome(command, outcome, failure?.error));
    }
    const records = this.getSnapshot().records.map((record) =>
      record.id === id ? { ...record, ...outcome } : record,
    );
    // For a cancellation `failure` is undefined, so the error fields stay as `#begin` cleared
    // them.
    this.#update({ ...failure, records, isExecuting: false });
  }

  #update(change: Partial<CommandConsoleState>): void {
    this.#state.set({ ...this.getSnapshot(), ...change });
  }
}

/**
 * Gives no span if the client has no monitoring binding; the command then runs with the client as
 * it is.
 */
function startDispatchSpan(client: KxClient): Span | undefined {
  const binding = bindingOf(client);
  return binding && startSpan(regionBinding(binding, 'commands'), 'console-command-dispatch', 'submit');
}

function notingWrites(run: Run, client: KxClient): KxClient {
  const note = (request: ApiRequest) => {
    // Noted before the request is sent, so a write counts even if its answer is lost. Once set,
    // the flag stays: a write followed by a read is still a write.
    run.isWriting ||= !isReadRequest(request.method, request.path);
    return request;
  };
  return {
    ...client,
    request: (request) => client.request(note(request)),
    requestEnvelope: (request) => client.requestEnvelope(note(request)),
  };
}

/** Without an `error`, the user has cancelled the command. */
function describeOutcome(command: string, { status, content }: RecordOutcome, error: unknown): WriteOutcome {
  // A command of 75 characters is shown as its first 60 and an ellipsis; one of exactly 60 is
  // shown whole.
  const shown = command.length > SHOWN_LENGTH ? `${command.slice(0, SHOWN_LENGTH)}…` : command;
  const notice = endNoticeOf(shown);
  if (status === 'success') return { ok: true, text: notice.done ?? '' };
  const text = content?.variant === 'text' ? content.text : '';
  // A cancellation has no error, so one is made that carries the text of the cancelled record.
  const told = error ?? new DOMException(text, 'AbortError');
  // The error's own message is added only if the record has a text; otherwise the empty string is
  // passed.
  return { ok: false, text: writeFailureNotice(told, notice, text && thrownMessage(told)) };
}
