/*
 * Measures a media load in a ref and turns it into a monitoring span once the content may report.
 * A layout effect without a dependency list runs after each render of the caller and moves the
 * record on: start, end, then span. Since the record outlives renders, a load that finishes while
 * inactive keeps its true times.
 */
import {
  useMonitoringController,
  useMonitoringEnabled,
  useMonitoringFlow,
  useMonitoringFrame,
} from '@workspace-ui/monitoring/monitoring-context';
import { regionBinding, type Span, startSpan } from '@workspace-ui/monitoring/span';
import { traceLink } from '@workspace-ui/monitoring/trace-snapshot';
import { useLayoutEffect, useRef } from 'react';

const mediaLoadStages = {
  image: { stage: 'file_preview_image_load', region: 'image' },
  video: { stage: 'file_preview_video_metadata_load', region: 'video' },
  dialog: { stage: 'file_preview_image_dialog', region: 'image-dialog' },
} as const;

interface MediaLoadOptions {
  kind: keyof typeof mediaLoadStages;
  /** Timing starts when there is one. */
  address: string | undefined;
  /** A higher attempt at the same address is a retry. */
  attempt?: number;
  /** Whether this copy of the content reports. */
  active: boolean;
  ready: boolean;
  error?: Error;
}

interface Load {
  address?: string;
  attempt?: number;
  /** Absent when monitoring was off as the load began. */
  start?: { at: number; epoch?: number };
  /**
   * `at` is on the `performance.now()` clock that the start uses, `occurredAt` is wall-clock time.
   */
  end?: { at: number; occurredAt: number };
  retried?: Load;
  span?: Span;
}

/** Times the load of an image or video. The span is made afterwards, because a hidden layer must not report yet. */
export function useMediaLoadSpan({ kind, address, attempt, active, ready, error }: MediaLoadOptions): void {
  const frame = useMonitoringFrame();
  const flow = useMonitoringFlow();
  const enabled = useMonitoringEnabled();
  const controller = useMonitoringController();
  const current = useRef<Load>({});

  useLayoutEffect(() => {
    const last = current.current;
    // A new address begins an unrelated load. The same address with another attempt is a retry and
    // keeps the former record: if attempt 0 fails, attempt 1 finds it in `retried`.
    if (last.address !== address || last.attempt !== attempt) {
      const start = enabled && address ? { at: performance.now(), epoch: controller?.epoch } : undefined;
      current.current = { address, attempt, start, retried: last.address === address ? last : undefined };
    }
    const load = current.current;
    // A load that began with monitoring off, or under another controller epoch, is never reported.
    if (!enabled || !load.start || load.start.epoch !== controller?.epoch || !(ready || error)) return;
    // Set once and before the `active` test. If the media is ready at 400 ms and the layer becomes
    // active at 900 ms, the span still ends at 400.
    load.end ??= { at: performance.now(), occurredAt: Date.now() };
    if (!active || !frame || load.span) return;

    const { stage, region } = mediaLoadStages[kind];
    const spans = flow?.spans ?? [];
    // A single flow span becomes the parent. With none or several there is no unambiguous one, so
    // the frame's parent is used.
    const binding = regionBinding(frame, region, {
      parent: spans.length === 1 ? spans[0] : frame.parent,
      related: spans.length ? spans : frame.related,
    });
    const failed = load.retried?.span;
    const retryOf = failed?.available
      ? traceLink(failed.snapshot(), failed.node.spanId, 'retry-of')
      : undefined;
    const cause = kind === 'dialog' ? 'dialog-open' : 'source-change';
    const span = startSpan(binding, stage, load.retried ? 'retry' : cause, retryOf);
    load.span = span;
    // The retry has no earlier span to link to, and the gap records that.
    if (load.retried && !retryOf) span?.gap('started-before-enabled');
    span?.timing(load.start.at, load.end.at, load.end.occurredAt);
    if (error) span?.fail(`${stage}_fail`, error, 'resource-load');
    else if (span?.finish()) span.emit(`${stage}_ready`, { ...span.ready(), cacheState: 'unknown' });
  });
}
