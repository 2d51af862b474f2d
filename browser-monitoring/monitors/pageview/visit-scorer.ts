/*
 * Keeps a score and a visible time for the current page, and adds both up over the session. Events
 * reach `#score` as they are sent, and count only between `start` and `stop`, while `#scores` is
 * set. `enterPage` closes the previous page into `last`, which the pageview report carries. When
 * session scoring is on, unloading closes the final page and reports the totals.
 */
import type { ApdexConfig } from '../../config/browser-config';
import type { Client } from '../../core/client-types';
import type { MonitoringEvent } from '../../core/events';
import { allOf, HIDDEN, UNLOAD } from '../../subjects/page-subjects';
import { listen } from '../../subjects/subject-plugin';
import { type ApdexDetail, ApdexScore } from './apdex-score';

interface CurrentPage {
  start: number;
  pid: string;
  view_id: string;
}

export interface PageSummary extends CurrentPage {
  end: number;
  /** How long the page was visible, in milliseconds. */
  time_spent: number;
  apdex: number[];
  rank: number;
  detail: ApdexDetail;
}

/** Scores each page, and on request the whole session, once the service's settings have brought the weights. */
export class VisitScorer {
  /** The page that was left last. */
  last?: PageSummary;
  readonly stop: () => void;
  readonly #client: Client;
  readonly #session = { start: Date.now(), time_spent: 0, entry: '', exit: '', p_count: 0, a_count: 0 };
  #page?: CurrentPage;
  #scores?: { config: ApdexConfig; page: ApdexScore; session: ApdexScore };
  #visibleMs = 0;
  /**
   * Undefined while no visible stretch is being timed.
   */
  #visibleSince?: number;

  constructor(client: Client, scoresSession: boolean) {
    this.#client = client;
    client.on('send', this.#score);
    this.stop = allOf([
      () => client.off('send', this.#score),
      listen(client, HIDDEN, (isHidden) => this.#countVisibleTime(!isHidden)),
      ...(scoresSession ? [listen(client, UNLOAD, () => this.#reportSession())] : []),
      () => {
        this.#scores = undefined;
        this.last = undefined;
      },
    ]);
    // The weights are read only at `start`. If there are none, all listening ends.
    client.on('start', () => {
      const config = client.config()?.apdex;
      if (config) this.#scores = { config, page: new ApdexScore(config), session: new ApdexScore(config) };
      else this.stop();
    });
  }

  enterPage(pid: string, viewId: string): void {
    if (!this.#page) this.#session.entry = pid;
    // The old page must be closed before `#page` is replaced, because its summary is built from
    // that field.
    this.last = this.#leavePage();
    this.#session.exit = pid;
    this.#page = { start: Date.now(), pid, view_id: viewId };
  }

  readonly #score = (event: MonitoringEvent) => {
    if (!this.#scores) return;
    this.#scores.session.add(event);
    if (event.ev_type === 'action') this.#session.a_count++;
    // An event of a page already left still counts for the session, but not for the page now open.
    if (event.common.pid === this.#page?.pid) this.#scores.page.add(event);
  };

  #leavePage(): PageSummary | undefined {
    if (!this.#scores || !this.#page) return undefined;
    const { apdex, rank, detail } = this.#scores.page;
    // A fresh object is put in place rather than the old one cleared, since the summary keeps the
    // old arrays.
    this.#scores.page = new ApdexScore(this.#scores.config);
    // Adds the running stretch and, if the page is visible, starts the next one now. With 2000 ms
    // saved and a stretch begun 4000 ms ago, this page gets 6000 and the next starts from 0.
    this.#countVisibleTime(this.#visibleSince !== undefined);
    const time_spent = this.#visibleMs;
    this.#visibleMs = 0;
    this.#session.time_spent += time_spent;
    this.#session.p_count++;
    return { ...this.#page, end: Date.now(), time_spent, apdex, rank, detail };
  }

  #reportSession(): void {
    // Comes first so that the final page's time and count are in `#session` when it is copied.
    const last_page = this.#leavePage();
    if (!this.#scores) return;
    const { apdex, rank, detail } = this.#scores.session;
    this.#scores.session = new ApdexScore(this.#scores.config);
    const is_bounced = document.readyState !== 'complete';
    const payload = {
      ...this.#session,
      end: Date.now(),
      is_bounced,
      last_page,
      rank,
      apdex,
      apdex_detail: detail,
    };
    this.#client.report({ ev_type: 'session', payload });
  }

  #countVisibleTime(isVisibleNow: boolean): void {
    const now = Date.now();
    // With no stretch running, this adds `now - now`, which is 0.
    this.#visibleMs += now - (this.#visibleSince ?? now);
    this.#visibleSince = isVisibleNow ? now : undefined;
  }
}
