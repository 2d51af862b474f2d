/*
 * Reports how tasks that used an experience ended, as counts per outcome or as a paged list. Both
 * routes start from the same date-filtered injections in the notes of the experience's node.
 */
import { ok } from '../http/answer';
import { queryNumber, required } from '../http/call';
import { get } from '../http/route';
import type { State } from '../state/state';
import { nameOf } from '../tree/address';
import type { RestCall, RestRoute } from './rest-call';

const OUTCOMES = ['success', 'partial', 'unfinished', 'failure', 'unknown'];

/** Routes that report the outcomes of the tasks that used an experience. */
export function experienceRoutes({ tree }: State): RestRoute[] {
  const injections = ({ files, query }: RestCall) => {
    const uri = files.locate(required(query.get('experience_uri'), 'experience_uri'));
    const from = query.get('start_date') ?? '';
    // Dates are compared as text, and "9999" sorts after the dates in use. The || also covers an
    // empty end_date.
    const to = query.get('end_date') || '9999';
    // For 2025-03-05T14:00:00Z, a start of 2025-03-05 passes because a longer string sorts after
    // its own prefix. The end needs the cut to ten characters, or that day itself would be left
    // out.
    return (tree.node(uri).notes.injections ?? []).filter(({ at }) => at >= from && at.slice(0, 10) <= to);
  };
  return [
    get('/api/v1/agent-evolution/experiences/outcomes', (call) => {
      const all = injections(call);
      const distribution = OUTCOMES.map((outcome) => ({
        outcome,
        count: all.filter((injection) => injection.outcome === outcome).length,
      }));
      return ok({ outcome_distribution: distribution });
    }),
    get('/api/v1/agent-evolution/experiences/trajectories', (call) => {
      const all = injections(call);
      const offset = queryNumber(call.query, 'offset', 0);
      const end = offset + queryNumber(call.query, 'limit', 20);
      const items = all.slice(offset, end).map(({ uri, outcome, at, description }) => ({
        uri,
        name: nameOf(uri),
        created_at: at,
        updated_at: at,
        outcome,
        description,
      }));
      // With 45 injections and a limit of 20, offset 20 gives end 40 and has_more true; offset 40
      // gives 60 and false.
      return ok({ items, total: all.length, has_more: end < all.length });
    }),
  ];
}
