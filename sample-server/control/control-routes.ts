/*
 * Lets a test read and change the running server over HTTP. The handlers work directly on the
 * objects passed in (fault list, recorded requests, accounts and task conduct), so a change
 * applies as soon as the call is answered. No state is kept here.
 */
import { booleanField, numberField, textField } from '@shared/untyped-input';
import { json } from '../http/answer';
import { bodyFields, type Call } from '../http/call';
import { invalid } from '../http/refusal';
import { del, get, post, type Route } from '../http/route';
import type { State } from '../state/state';
import type { Fault, Faults } from './faults';
import type { Recorder } from './recorder';

/**
 * The type demands an entry for each member of `Fault`, so a member added there fails to compile
 * until it is listed here too.
 */
const FAULT_MEMBERS: Record<keyof Fault, true> = {
  service: true,
  method: true,
  path: true,
  times: true,
  delayMs: true,
  ignoreQuery: true,
  refuse: true,
  answer: true,
  carriesOut: true,
  cutAfter: true,
  silentAfter: true,
  silentMs: true,
};
const OUTCOMES = ['completed', 'failed', 'cancelled'] as const;

/** The routes through which tests control and inspect the server. Faults never apply to them. */
export function controlRoutes({ accounts, tasks }: State, faults: Faults, recorder: Recorder): Route[] {
  return [
    get('/faults', () => json(faults.list)),
    post('/faults', (call) => {
      const fault = bodyFields(call);
      // Only names are checked, not values. A misspelt `time` is refused here, where otherwise the
      // fault would last until removed.
      const unknown = Object.keys(fault).find((name) => !(name in FAULT_MEMBERS));
      if (unknown) throw invalid(`A fault has no member "${unknown}"`);
      // Appended at the end, and the first match wins, so an older fault for the same request
      // takes effect before this one.
      faults.list.push(fault);
      return json(faults.list);
    }),
    del('/faults', () => {
      faults.list = [];
      return json([]);
    }),

    get('/requests', ({ query }) =>
      json(
        recorder.requests.filter(
          ({ service, method, path }) =>
            (query.get('service') ?? service) === service &&
            (query.get('method') ?? method) === method &&
            path.includes(query.get('path') ?? ''),
        ),
      ),
    ),
    del('/requests', () => {
      recorder.requests = [];
      return json([]);
    }),

    post('/account', (call: Call) => {
      const body = bodyFields(call);
      const password = textField(body, 'password');
      // An absent or empty value leaves the current one in place.
      if (password) accounts.data.password = password;
      const apiKey = textField(body, 'apiKey');
      if (apiKey) accounts.member(undefined).apiKey = apiKey;
      if (booleanField(body, 'expireSessions')) accounts.expireSessions();
      if (booleanField(body, 'renewTokens')) accounts.renewTokens();
      return json({ email: accounts.data.email, sessions: accounts.data.sessions.size });
    }),
    post('/tasks', (call) => {
      const body = bodyFields(call);
      // With `??` a stage time of 0 is accepted, where `||` would keep the old value.
      tasks.conduct.stageMs = numberField(body, 'stageMs') ?? tasks.conduct.stageMs;
      // An unknown outcome is not refused; the former one stays.
      tasks.conduct.outcome = OUTCOMES.find((outcome) => outcome === body.outcome) ?? tasks.conduct.outcome;
      return json(tasks.conduct);
    }),
  ];
}
