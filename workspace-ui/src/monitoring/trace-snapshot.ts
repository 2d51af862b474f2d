/*
 * Turns a live span into a plain, bounded record of its trace, and condenses such a record into a
 * link for use by another trace. A snapshot puts the span's causal path first and fills up with
 * the rest of the history, so that cutting at the limit costs the path least. Whatever is left out
 * shows up in the counts and gaps.
 */
import type { Span } from './span';
import { MAX_LINKS, MAX_NODES } from './span-history';
import type { Relation, SpanNode, TraceLink, TraceSnapshot } from './telemetry';

const MAX_SUMMARY = 8;

/** Builds a snapshot of the trace from one span's point of view. */
export function buildTraceSnapshot(span: Span, includeLinks: boolean): TraceSnapshot {
  const { history, root } = span;
  const path = firstAndLast(
    [...span.ancestors().reverse(), span].map(({ node }) => node),
    MAX_NODES,
  );
  // The Set removes path nodes that also occur in the history, and the copies keep later changes
  // to a live node's own fields out of the snapshot.
  const spans = [...new Set([...path, ...history.nodes])].slice(0, MAX_NODES).map((node) => ({ ...node }));
  const related = (span.binding.related ?? []).filter(
    (other) => other.root !== root && other.controller === span.controller && other.available,
  );
  const omittedSpanCount = Math.max(0, history.total - spans.length);
  const isCut = omittedSpanCount > 0 || related.length + history.links.length > MAX_LINKS;
  const gaps = new Set([history, ...related.map((other) => other.history)].flatMap(({ gaps }) => [...gaps]));
  if (isCut) gaps.add('capacity');

  // A function, because each link takes a snapshot of the related span, which is wasted work
  // without `includeLinks`.
  const links = () => [...history.links, ...related.map(linkTo)].slice(-MAX_LINKS);
  return {
    traceId: span.traceId,
    rootSpanId: root.node.spanId,
    trigger: span.trigger,
    spans,
    causalPath: path.map(({ spanId }) => spanId),
    coverage: gaps.size ? 'partial' : 'complete',
    gaps: [...gaps],
    omittedSpanCount,
    omittedByStage: [...history.counts]
      .map(([stage, count]) => ({
        stage,
        count: count - spans.filter((node) => node.stage === stage).length,
      }))
      .filter(({ count }) => count > 0),
    links: includeLinks ? links() : [],
  };
}

const linkTo = (span: Span): TraceLink => traceLink(span.snapshot(false), span.node.spanId, 'render-input');

/** Builds a link to another trace with its most relevant spans: the causes, then the latest. */
export function traceLink(snapshot: TraceSnapshot, spanId: string, relation: Relation): TraceLink {
  const isCause = (node: SpanNode) => snapshot.causalPath.includes(node.spanId);
  const causes = firstAndLast(snapshot.spans.filter(isCause), MAX_SUMMARY);
  const others = snapshot.spans.filter((node) => !isCause(node)).reverse();
  const chosen = new Set([...causes, ...others].slice(0, MAX_SUMMARY));
  const causalSummary = snapshot.spans.filter((node) => chosen.has(node));
  return { traceId: snapshot.traceId, spanId, relation, causalSummary };
}

/**
 * With a limit of 8, ten items give the first and the last seven. The limit must be at least 2, as
 * `slice(0)` would return everything.
 */
const firstAndLast = <T>(items: readonly T[], limit: number): T[] =>
  items.length > limit ? [...items.slice(0, 1), ...items.slice(1 - limit)] : [...items];
