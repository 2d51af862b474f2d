import { act, cleanup, render, renderHook } from '@testing-library/react';
import { KxClientError } from '@workspace-ui/client/kx-client-error';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AnalyticsProvider, useEmitEvent } from './analytics-context';
import { type AnalyticsEvent, createAnalyticsEmitter } from './analytics-emitter';
import { useExposureEvent } from './use-exposure-event';
import { errorCategory } from './user-operation';

/** A fake IntersectionObserver that the test drives, since happy-dom has no layout. */
class FakeSight {
  static latest: FakeSight;
  watched = 0;
  isWatching = false;
  constructor(readonly report: (entries: object[]) => void) {
    FakeSight.latest = this;
  }
  observe() {
    this.watched++;
    this.isWatching = true;
  }
  disconnect() {
    this.isWatching = false;
  }
  see() {
    if (!this.isWatching) return;
    act(() => this.report([{ isIntersecting: true, intersectionRect: { width: 1, height: 1 } }]));
  }
}

beforeEach(() => {
  vi.stubGlobal('IntersectionObserver', FakeSight);
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as unknown as DOMRectList);
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const seen: string[] = [];
const options = { onEvent: ({ name, params }: AnalyticsEvent) => seen.push(`${name} ${params.of}`) };

function Panel({ subject, style }: { subject: string; style?: object }) {
  const ref = useExposureEvent('panel_show', { identity: subject, params: () => ({ of: subject }) });
  return (
    <div style={style}>
      <p ref={ref} />
    </div>
  );
}

const page = (subject: string, style?: object) => (
  <AnalyticsProvider analytics={options}>
    <Panel subject={subject} style={style} />
  </AnalyticsProvider>
);

test('a panel is reported when it is first seen, once for each subject', async () => {
  const { rerender } = render(page('a', { opacity: 0 }));
  FakeSight.latest.see();
  await act(async () => {});
  expect(seen).toEqual([]);

  rerender(page('a', { opacity: 1 }));
  await vi.waitFor(() => expect(FakeSight.latest.watched).toBe(2));
  FakeSight.latest.see();
  rerender(page('a'));
  FakeSight.latest.see();
  rerender(page('b'));
  FakeSight.latest.see();
  rerender(page('a'));
  FakeSight.latest.see();
  await act(async () => {});
  expect(seen).toEqual(['a', 'b', 'a'].map((subject) => `quorindale_panel_show ${subject}`));
});

test('only the events that a host lists are sent, and its exceptions are contained', () => {
  const onEvent = vi.fn(() => {
    throw new Error('host');
  });
  const params = vi.fn(() => ({}));
  const emitter = createAnalyticsEmitter({ events: ['quorindale_a'], onEvent }, {});
  emitter.emit('a', params);
  emitter.emit('b', params);
  expect(onEvent).toHaveBeenCalledOnce();
  expect(params).toHaveBeenCalledOnce();
});

test("without a host, emitting an event doesn't throw", () => {
  renderHook(() => useEmitEvent()).result.current('a');
});

test.each([
  [new DOMException('', 'NotAllowedError'), 'permission'],
  [new KxClientError({ code: 'NETWORK_ERROR', message: '', statusCode: 502 }), 'network'],
  [new KxClientError({ code: 'FORBIDDEN', message: '', statusCode: 403 }), 'http'],
  [new KxClientError({ code: 'UNKNOWN', message: '', statusCode: 200 }), 'business'],
  ['text', 'unknown'],
])('%o counts as %s', (error, category) => expect(errorCategory(error)).toBe(category));
