/*
 * Pins the wording of failed writes: a refusal (403) is called failed, while a timeout (504) is
 * called unconfirmed unless the request is marked harmless.
 */
import { KxClientError } from '@workspace-ui/client/kx-client-error';
import { expect, test } from 'vitest';
import { endNoticeOf } from './use-end-notice';
import { writeFailureNotice, writeFailureText } from './write-failure';

const UNCONFIRMED = '服务器未确认，可能已经完成。请先查看，再决定是否重试';

test.each([
  ['a refused write', { statusCode: 403 }, '“移动”失败: Busy'],
  ['a write that timed out', { statusCode: 504 }, `“移动”：${UNCONFIRMED}\nBusy`],
  ['a download that timed out', { statusCode: 504, isHarmless: true }, '“移动”失败: Busy'],
])('the notice for %s', (_, fields, expected) => {
  const error = new KxClientError({ code: 'X', message: 'Busy', ...fields });
  expect(writeFailureNotice(error, endNoticeOf('移动'))).toBe(expected);
});

test('a write that may have been done is never called failed, also without a reason', () => {
  const textAt = (statusCode: number) =>
    writeFailureText(new KxClientError({ code: 'X', message: '', statusCode }), '', '移动失败');
  // With no message and no reason, 403 yields an empty title too, so the fallback text shows; 504
  // still has its own title.
  expect([403, 504].map(textAt)).toEqual(['移动失败', UNCONFIRMED]);
});
