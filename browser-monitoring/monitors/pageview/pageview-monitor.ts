/*
 * Follows the visitor from page to page and reports a `pageview` for each change. A change comes
 * from the address, from a new `pid` in the configuration or from a call to `sendPageview`. Each
 * goes through `enter`, which closes the old page in the scorer and gives the client new ids, and
 * then through `report`. `route` and `currentPid` hold the present page and keep repeated signals
 * from being reported twice.
 */
import { monitorOptions } from '../../config/browser-config';
import type { Client } from '../../core/client-types';
import type { Fields } from '../../core/events';
import { pageSnapshot } from '../../core/page-snapshot';
import { HASH, HISTORY } from '../../subjects/page-subjects';
import { NEVER_CLOSE, type Source } from '../../subjects/subject';
import { listen, subjectIn } from '../../subjects/subject-plugin';
import { VisitScorer } from './visit-scorer';

interface PageviewOptions {
  /** Reports the first page. */
  sendInit: boolean;
  /** Which part of the address names the page. With `manual` only `sendPageview` does. */
  routeMode: 'history' | 'hash' | 'manual';
  /** 2 scores pages, any other truthy value the session too. */
  apdex: number | boolean;
  extractPid?(url: string): string | undefined;
}

const PAGES_ONLY = 2;
const DEFAULTS: PageviewOptions = { sendInit: true, routeMode: 'history', apdex: PAGES_ONLY };

/** Keeps the configuration's page and view ids current, and reports each page. */
export function PageviewMonitor(client: Client): void {
  client.on('init', () => {
    const options = monitorOptions(client.config()!, 'pageview', DEFAULTS);
    if (options) followPages(client, options);
  });
}

function followPages(client: Client, { sendInit, routeMode, apdex, extractPid }: PageviewOptions): void {
  // With 2 only pages are scored; `true` differs from 2, so it adds the session.
  const scorer = apdex ? new VisitScorer(client, apdex !== PAGES_ONLY) : undefined;
  let route = routeKey(location.href, routeMode);
  let currentPid = '';

  const enter = (pid: string) => {
    const viewId = `${pid}_${Date.now()}`;
    // Set before `client.set`, because `onConfig` compares the configured `pid` with it and would
    // otherwise see a page chosen by the user.
    currentPid = pid;
    scorer?.enterPage(pid, viewId);
    client.set({ pid, viewId, actionId: undefined });
  };
  const report = (source: string) =>
    client.report({ ev_type: 'pageview', payload: { pid: currentPid, source, last: scorer?.last } });
  const sendPageview = (pid: string) => {
    if (pid === currentPid) return;
    enter(pid);
    report('user_set');
  };
  const onAddress = (url: string) => {
    // One navigation may arrive through both `HASH` and `HISTORY`; the second finds `route`
    // already updated and stops here.
    if (routeKey(url, routeMode) === route) return;
    route = routeKey(url, routeMode);
    enter(extractPid?.(url) || route);
    report(routeMode);
  };
  const onConfig = () => sendPageview(client.config()!.pid);

  // In `manual` mode `route` is empty, so without a `pid` from elsewhere the first page isn't
  // reported.
  enter(client.config()!.pid || extractPid?.(location.href) || route);
  if (sendInit && currentPid) report('init');
  // Has to follow `enter`, which sets the view id that is remembered.
  rememberFirstView(client);
  client.on('config', onConfig);
  client.provide('sendPageview', sendPageview);

  const routes =
    routeMode === 'manual' ? [] : [HASH, HISTORY].map((subject) => listen(client, subject, onAddress));
  client.destroyAgent.set('pageview', 'pageview', [...routes, () => client.off('config', onConfig)]);
  if (scorer) client.destroyAgent.set('pageview', 'session', [scorer.stop]);
}

/**
 * For `/docs/a?x=1#/b` this gives `/docs/a` with `history`, `/b` with `hash` and an empty string
 * with `manual`. A change of the query alone is therefore no new page.
 */
function routeKey(url: string, routeMode: PageviewOptions['routeMode']): string {
  const { pathname, hash } = new URL(url);
  return { history: pathname, hash: hash.slice(1) || '/', manual: '' }[routeMode];
}

/** The figures of the page's load belong to its first view, however late they are reported. */
function rememberFirstView(client: Client): void {
  // `PerformanceMonitor` uses this view as overrides for later reports, so the snapshot's time is
  // left out.
  const { timestamp: _, ...view }: Fields = { ...pageSnapshot(client), view_id: client.config()?.viewId };
  const source: Source<Fields> = (_next, attach) =>
    attach(
      () => {},
      (subscriber) => subscriber(view),
    );
  subjectIn(client.privateSubject!, ['f_view_0', source], NEVER_CLOSE);
}
