import type { ProxyFetchResponse } from '@shared/proxy';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type ServerAccess, TargetServer } from './target-server';

const overLimit = (retryAfter: string): ProxyFetchResponse => ({
  status: 429,
  statusText: '',
  headers: { 'retry-after': retryAfter },
  bodyText: '<html>',
});
const success: ProxyFetchResponse = { status: 200, statusText: '', headers: {}, bodyText: '{"result":1}' };

test('while a gateway refuses everything, displayed data is asked for only once', async () => {
  const responses = [overLimit('60'), overLimit('0.01'), success, overLimit('0.01'), success];
  const server = new TargetServer({ proxyFetch: async () => responses.shift()! }, 'ada');
  const looks: boolean[] = [];
  while (responses.length > 0) looks.push((await server.lookWithTimeout('/')).ok);
  expect(looks).toEqual([false, false, true, true]);
});

test('a write that was refused has its whole time limit again', async () => {
  const limits: AbortController[] = [];
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
    limits.push(new AbortController());
    return limits.at(-1)!.signal;
  });
  onTestFinished(() => void vi.restoreAllMocks());
  const proxyFetch: ServerAccess['proxyFetch'] = async (_, options) => {
    options?.signal?.throwIfAborted();
    if (limits.length > 1) return success;
    limits[0]!.abort();
    return overLimit('0.01');
  };
  expect(await new TargetServer({ proxyFetch }, 'ada').post('/', {})).toMatchObject({ ok: true });
});

test('a cancelled sync stops waiting for a rate limit', async () => {
  const cancel = new AbortController();
  const proxyFetch = async () => {
    setTimeout(() => cancel.abort());
    return overLimit('60');
  };
  const write = new TargetServer({ proxyFetch }, 'ada', cancel.signal).post('/', {});
  await expect(write).rejects.toThrow('aborted');
});
