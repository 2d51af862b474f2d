import { decodeBytes, markedEncoding } from '../../decoding/decode-bytes';

export const DIFF_LINE = /^diff --(git|cc|combined) /;

/** The first line of a mail that `git format-patch` wrote. The date is a constant of that format. */
export const MAIL_START_LINE = /^From [0-9a-f]{40,64} Mon Sep 17 00:00:00 2001\r?$/i;

const FILE_HEADERS_AND_HUNK = /(^|\n)--- [^\n]+\n\+\+\+ [^\n]+\n@@ /;
const PATCH_SUBJECT = /^Subject:.*\[PATCH/i;

/** Detects a patch by the first bytes of the file. */
export function isPatchText(head: Uint8Array): boolean {
  const text = decodeBytes(head.subarray(0, 4096), markedEncoding(head));
  const lines = text.split('\n');
  const hasLine = (pattern: RegExp) => lines.some((line) => pattern.test(line));
  return (
    hasLine(DIFF_LINE) ||
    FILE_HEADERS_AND_HUNK.test(text) ||
    (hasLine(MAIL_START_LINE) && hasLine(PATCH_SUBJECT))
  );
}
