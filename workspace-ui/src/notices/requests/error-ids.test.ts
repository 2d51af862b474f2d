/*
 * Checks how ids are found in errors of different shapes, how they are added to the copied text,
 * and how a reported cause marks the errors that wrap it. The table passes plain objects as well
 * as `Error` instances, since thrown values can be either.
 */
import { expect, test } from 'vitest';
import { errorDetailsText } from './error-details-text';
import { errorMessageText, extractErrorIds, headerValue } from './error-ids';
import { isErrorReported, markErrorReported } from './reported-errors';

/**
 * `nested(2, x)` gives `{ cause: { cause: x } }`. The search follows four causes, so an id at
 * depth 4 is found and one at depth 5 is not.
 */
const nested = (depth: number, innermost: object): object =>
  depth ? { cause: nested(depth - 1, innermost) } : innermost;

test.each<[string, unknown, object]>([
  ['in its message', new Error('failed (request id： 7f-3)'), { requestId: '7f-3' }],
  ['as a log id only', { logId: ' l1 ' }, { requestId: 'l1' }],
  ['in both ids', { requestId: 'r1', logId: 'l1' }, { requestId: 'r1', logId: 'l1' }],
  ['in the fourth cause', nested(4, { code: 'C', requestId: 'r4' }), { code: 'C', requestId: 'r4' }],
  ['too deep', nested(5, { requestId: 'r5' }), {}],
  ['beside a status that is none', { status: 0, cause: { statusCode: 502 } }, { statusCode: 502 }],
  [
    'in the answer of another client',
    {
      response: {
        status: 403,
        headers: { 'X-Request-Id': ' h1 ', 'X-KQ-LogId': 'l1' },
        data: { ResponseMetadata: { Error: { Code: 'Denied' } } },
      },
    },
    { code: 'Denied', statusCode: 403, requestId: 'h1', logId: 'l1' },
  ],
])('the ids of an error stand %s', (_, error, expected) => {
  // `toEqual` ignores keys that are undefined, so `{}` stands for a result without any id.
  expect(extractErrorIds(error)).toEqual(expected);
});

test('a header is read from either kind of record, unless it is empty', () => {
  expect(headerValue(new Headers({ 'x-a': ' 1 ' }), 'X-A')).toBe('1');
  expect(headerValue({ 'X-A': '' }, 'x-a')).toBeUndefined();
});

test('an error without text has no message', () => {
  expect([new Error(' '), ' text ', { message: 'x' }].map(errorMessageText)).toEqual([
    undefined,
    ' text ',
    undefined,
  ]);
});

test('the copied text has each id once, and the status always', () => {
  // The code and 'r1' already appear in the body and are left out. 'l1' is missing there and gets
  // added, while 500 is repeated on purpose.
  const error = { code: 'INTERNAL', statusCode: 500, requestId: 'r1', logId: 'l1' };
  expect(errorDetailsText('Failed', 'INTERNAL 500, Request ID: r1', error)).toBe(
    'Failed\nINTERNAL 500, Request ID: r1\nHTTP 状态码: 500\nLog ID: l1',
  );
});

test('an error is reported with its cause, also when the causes go in a circle', () => {
  const cause = new Error('a');
  const error = new Error('b', { cause });
  // Closes the circle b → a → b, so the walk along the causes has to stop by itself.
  cause.cause = error;
  expect(isErrorReported(error)).toBe(false);
  markErrorReported(cause);
  // A string can't be held in a `WeakSet`; marking one does nothing and must not throw.
  markErrorReported('text');
  expect(isErrorReported(error)).toBe(true);
});
