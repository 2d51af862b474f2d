import type { ImportItemState, ImportRun } from './import-run';

/** A run with the values of the form that has started it. */
export interface KeptImport<Values> {
  run: ImportRun;
  values: Values;
}

/** The imports of one form that are under way or have failed items, so that the next dialog can offer them. */
export class KeptImports<Values> {
  readonly #kept = new Map<string, readonly KeptImport<Values>[]>();

  /** `end` is the step after which the form's dialog closes. */
  constructor(readonly end: 'sent' | 'ended') {}

  /** Returns the latest import that is still of interest. `key` names the connection and scope. */
  latest(key: string): KeptImport<Values> | undefined {
    return this.#kept
      .get(key)
      ?.findLast((each) => this.isUnderWay(each) || itemsToRepeat(each.run).length > 0);
  }

  isUnderWay({ run }: KeptImport<Values>): boolean {
    return this.end === 'sent' ? run.isSending : !run.getSnapshot().isEnded;
  }

  /** Keeps an import in place of the one that it repeats. */
  keep(key: string, started: KeptImport<Values>, repeated?: KeptImport<Values>): void {
    if (repeated) this.forget(key, repeated);
    this.#kept.set(key, [...(this.#kept.get(key) ?? []), started]);
    void started.run.ended.then(() => {
      if (itemsToRepeat(started.run).length === 0) this.forget(key, started);
    });
  }

  forget(key: string, forgotten: KeptImport<Values>): void {
    this.#kept.set(
      key,
      (this.#kept.get(key) ?? []).filter((each) => each !== forgotten),
    );
  }
}

/** Returns what a run that has ended hasn't brought to the server. */
export const itemsToRepeat = (run: ImportRun): readonly ImportItemState[] =>
  run.getSnapshot().items.filter(({ status }) => status === 'failed' || status === 'waiting');
