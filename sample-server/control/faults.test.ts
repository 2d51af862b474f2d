/*
 * Tests fault injection over real HTTP: one server with two small routes runs behind the front of
 * a shared `Faults` object. Each test puts its faults into `faults.list`, sends requests with
 * `fetchAll` and compares one string made of the status and the body received. The list is emptied
 * before each test, so no fault carries over.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Answer, json, refused } from '../http/answer';
import { get } from '../http/route';
import { type Origin, serve } from '../http/serve';
import { type Fault, Faults } from './faults';

const faults = new Faults();
/**
 * Each call starts a fresh generator, so every request to `/stream` sees all three pieces, and a
 * cut or silence falls between known words.
 */
const events = async function* () {
  yield 'one ';
  yield 'two ';
  yield 'three';
};
const stream = (): Answer => ({ status: 200, headers: {}, body: events() });

let origin: Origin;
beforeAll(async () => {
  const routes = [get('/offset', ({ query }) => json(query.get('offset'))), get('/stream', stream)];
  // Requests count as service `api` here, which is why the fault for `web` below has no effect.
  origin = await serve([{ prefix: '', routes, refuse: refused }], 0, faults.front('api'));
});
beforeEach(() => {
  faults.list = [];
});
afterAll(() => origin.close());

/** The status and as much of the body as arrived. */
async function fetchAll(path: string): Promise<string> {
  // `fetch` rejects if the connection drops before any response head arrives.
  const response = await fetch(origin.address + path).catch(() => undefined);
  if (!response) return 'no answer';
  let text = `${response.status} `;
  try {
    const decoder = new TextDecoder();
    for await (const piece of response.body!) text += decoder.decode(piece);
    return text;
  } catch {
    // Reading a body that breaks off throws. The ellipsis marks this, so a cut answer cannot pass
    // for a complete one.
    return `${text}…`;
  }
}

/**
 * Compared as text, so the order of the members matters.
 */
const refusal = '{"status":"error","error":{"code":"BUSY","message":"Try later"}}';
const refuse = (status: number) => ({ status, code: 'BUSY', message: 'Try later' });

// The route answers with JSON, so `offset=200` gives the five bytes `"200"` with its quotes, and a
// cut after 3 leaves `"20`. With the parameter hidden, the same route answers `null`.
test.each<[name: string, fault: Fault, path: string, seen: string]>([
  ['a refusal', { refuse: refuse(429) }, '/offset', `429 ${refusal}`],
  ['a refusal that looks like a success', { refuse: refuse(200) }, '/offset', `200 ${refusal}`],
  ['a page in place of the answer', { answer: { body: '<p>Gateway' } }, '/offset', '200 <p>Gateway'],
  [
    'a gateway whose time has run out',
    { answer: { status: 504, body: 'Late' }, carriesOut: true },
    '/offset',
    '504 Late',
  ],
  ['an answer in another shape', { answer: { body: { rows: 1 } } }, '/offset', '200 {"rows":1}'],
  ['a query that is ignored', { ignoreQuery: ['offset'] }, '/offset?offset=20', '200 null'],
  ['no answer at all', { cutAfter: 0 }, '/offset', 'no answer'],
  ['an answer cut after bytes', { cutAfter: 3 }, '/offset?offset=200', '200 "20…'],
  ['a stream cut after events', { cutAfter: 2 }, '/stream', '200 one two …'],
  ['a silence that ends', { silentAfter: 1, silentMs: 30 }, '/stream', '200 one two three'],
  ['another path', { path: '/stream', refuse: refuse(500) }, '/offset?offset=1', '200 "1"'],
  ['another service', { service: 'web', refuse: refuse(500) }, '/offset?offset=1', '200 "1"'],
])('A fault gives %s', async (_, fault, path, seen) => {
  faults.list = [fault];
  expect(await fetchAll(path)).toBe(seen);
});

test('A fault for two requests spares the third', async () => {
  // `times` falls from 2 to 1 on the first request and to 0 on the second, which removes the fault
  // from the list before the third.
  faults.list = [{ times: 2, refuse: refuse(500) }];
  const seen = [await fetchAll('/offset'), await fetchAll('/offset'), await fetchAll('/offset')];
  expect(seen.map((text) => text.slice(0, 3))).toEqual(['500', '500', '200']);
});
