/*
 * Sends search commands to pdf.js as events and turns the progress it reports into an observable
 * state. No command returns a result; the outcome arrives later in `state`. The stored query links
 * both directions: while it is empty, steps to another match are not sent and late reports are
 * dropped.
 */
import { ValueStore } from '@ui-base/state/value-store';
import { type EventBus, FindState } from 'pdfjs-dist/legacy/web/pdf_viewer.mjs';
import type { SearchState } from '../../viewer-handle';

interface FindProgress {
  /**
   * An event without it counts as not pending, so its match count is taken over.
   */
  state?: number;
  matchesCount: Pick<SearchState, 'current' | 'total'>;
}

const IDLE: SearchState = { status: 'idle', current: 0, total: 0, partial: false };

/** Drives the find controller of pdf.js, which listens on the view's event bus. */
export class PdfSearch {
  readonly state = new ValueStore(IDLE);
  readonly #events: EventBus;
  #query = '';

  constructor(events: EventBus) {
    this.#events = events;
    const report = ({ state, matchesCount }: FindProgress) => {
      // While a search is pending, the count is still that of the previous query.
      if (this.#query && state !== FindState.PENDING)
        this.state.set({ ...IDLE, status: 'ready', ...matchesCount });
    };
    events.on('updatefindmatchescount', report);
    events.on('updatefindcontrolstate', report);
  }

  readonly getState = () => this.state.getSnapshot();
  readonly clear = () => this.query('');
  readonly next = () => this.#find('again', false);
  readonly prev = () => this.#find('again', true);

  readonly query = (text: string) => {
    this.#query = text;
    // The state is set before the event goes out, because the bus calls its listeners
    // synchronously and a report must not be overwritten by `searching`.
    this.state.set(text ? { ...IDLE, status: 'searching' } : IDLE);
    if (text) this.#find('', false);
    else this.#events.dispatch('findbarclose', {});
  };

  #find(type: '' | 'again', findPrevious: boolean): void {
    if (this.#query)
      this.#events.dispatch('find', { type, query: this.#query, highlightAll: true, findPrevious });
  }
}
