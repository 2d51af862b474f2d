/*
 * Keeps the capped record of a trace and the set of its unfinished spans, through which whole
 * groups of spans are cancelled. Spans enter by add and leave by end, which a finishing span calls
 * itself.
 */
import type { Span } from './span';
import type { EndReason, Gap, SpanNode, TraceLink } from './telemetry';

export const MAX_NODES = 64;
export const MAX_LINKS = 8;

/** The state shared by all spans of one trace. Bounded, because a trace may live as long as its page. */
export class SpanHistory {
  readonly nodes: SpanNode[] = [];
  readonly counts = new Map<string, number>();
  readonly gaps = new Set<Gap>();
  readonly links: TraceLink[] = [];
  /**
   * Not reduced when a node is dropped: after 65 spans this is 65 while nodes holds 64.
   */
  total = 0;
  sequence = 0;
  disposed = false;
  readonly #pending = new Set<Span>();

  add(span: Span): void {
    this.#pending.add(span);
    this.total++;
    this.counts.set(span.node.stage, (this.counts.get(span.node.stage) ?? 0) + 1);
    this.nodes.push(span.node);
    // Never drop the first node, which shows how the trace began.
    if (this.nodes.length > MAX_NODES) this.nodes.splice(1, 1);
  }

  link(link: TraceLink): void {
    this.links.push(link);
    if (this.links.length <= MAX_LINKS) return;
    this.links.shift();
    this.gaps.add('capacity');
  }

  end(span: Span): void {
    this.#pending.delete(span);
  }

  cancelBelow(parent: Span, reason?: EndReason): void {
    this.#cancel((span) => span.ancestors().includes(parent), reason);
  }

  cancelSource(instanceId: string): void {
    this.#cancel((span) => span.node.source.component.instanceId === instanceId, 'unmount');
  }

  dispose(): void {
    this.#cancel(() => true, 'scope-change');
    this.disposed = true;
    this.nodes.length = 0;
    this.links.length = 0;
    this.counts.clear();
    this.gaps.clear();
  }

  /**
   * Works on a copy, because finish removes spans from the set and may cancel descendants in turn.
   * A span reached twice is harmless, as its second finish does nothing.
   */
  #cancel(isMeant: (span: Span) => boolean, reason?: EndReason): void {
    for (const span of [...this.#pending].filter(isMeant)) span.finish('cancelled', reason);
  }
}
