/*
 * Calls an IpcRouter directly, with no bridge or page between. The probe controller returns,
 * throws or hands out its sink, and the tests compare what the router makes of it. The sink and
 * the count of cancelled streams are shared with the stream test, which plays the handler's part
 * through them.
 */
import type { StreamSink } from '@shared/ipc-routes';
import { expect, test } from 'vitest';
import { Controller, IpcException, IpcHandle, IpcStream } from './controller';
import { IpcRouter } from './router';

/**
 * Belongs to the stream opened last, so the second opening in the test replaces the first one's.
 */
let sink: StreamSink<unknown>;
let cancelled = 0;

@Controller('probe')
class ProbeController {
  @IpcHandle('double') double(input: unknown) {
    if (typeof input !== 'number') throw new IpcException('INVALID_ARGUMENT', 'a number, please');
    return input * 2;
  }
  @IpcHandle('nothing') async nothing() {}
  @IpcHandle('broken') broken() {
    throw new Error('disk full');
  }
  @IpcHandle('offline') offline() {
    // The code marks a failure of the network, which the router reports as NOT_SENT and not as an
    // internal error.
    throw Object.assign(new Error('no network'), { code: 'ENETUNREACH' });
  }
  @IpcStream('watch') watch(_input: unknown, target: StreamSink<unknown>) {
    sink = target;
    return () => cancelled++;
  }
}

const router = new IpcRouter();
router.add(new ProbeController());

test.each([
  ['probe.double', 4, { ok: true, value: 8 }],
  ['probe.double', 'x', { ok: false, error: { code: 'INVALID_ARGUMENT', message: 'a number, please' } }],
  ['probe.nothing', undefined, { ok: true, value: null }],
  ['probe.offline', undefined, { ok: false, error: { code: 'NOT_SENT', message: 'no network' } }],
  ['probe.broken', undefined, { ok: false, error: { code: 'INTERNAL_ERROR', message: 'disk full' } }],
  [
    'probe.later',
    undefined,
    { ok: false, error: { code: 'INTERNAL_ERROR', message: 'No handler registered for "probe.later"' } },
  ],
])('%s of %o', async (route, input, expected) => {
  expect(await router.request(route, input)).toEqual(expected);
});

test('a stream that was closed or has ended sends nothing more and is cleaned up once', () => {
  const seen: unknown[] = [];
  const listener = {
    next: (value: unknown) => seen.push(value),
    error: (error: unknown) => seen.push(error),
    complete: () => seen.push('complete'),
  };
  const close = router.openStream('probe.watch', null, listener);
  sink.next(1);
  close();
  sink.next(2);
  sink.complete();
  router.openStream('probe.watch', null, listener);
  // The first stream was cancelled by its listener, this one ends by its own error. Each raises
  // the count by one, and the values 2 and 3 and the late completion are dropped.
  sink.error(new Error('cut'));
  sink.next(3);
  expect([seen, cancelled]).toEqual([[1, { code: 'INTERNAL_ERROR', message: 'cut' }], 2]);
});
