/*
 * Compares whole output texts, not parsed values, because layout and the spelling of numbers must
 * survive the edit.
 */
import { expect, test } from 'vitest';
import { withJsonMember } from './json-member';

// Each row sets `servers.ours` to 5. Parsing and rewriting the first text would turn
// 12345678901234567890 into 12345678901234567000 and 1.0 into 1.
test.each([
  [
    'tabs, Windows line breaks and a large number',
    '{\r\n\t"id": 12345678901234567890, "f": 1.0\r\n}',
    '{\r\n\t"id": 12345678901234567890, "f": 1.0,\r\n\t"servers": {\r\n\t\t"ours": 5\r\n\t}\r\n}',
  ],
  ['one line', '{"servers":{"a":["}\\"",{}]}}\n', '{"servers":{"a":["}\\"",{}],"ours":5}}\n'],
  [
    'an old value',
    '{\n  "servers": { "ours": [{}], "b": 1.0 }\n}',
    '{\n  "servers": { "ours": 5, "b": 1.0 }\n}',
  ],
  [
    'an empty object',
    '{\n    "servers": {},\n    "b": 1\n}',
    '{\n    "servers": {\n        "ours": 5\n    },\n    "b": 1\n}',
  ],
  ['nothing', '{}', '{\n  "servers": {\n    "ours": 5\n  }\n}\n'],
])('only the member changes in a text with %s', (_, before, after) =>
  expect(withJsonMember(before, ['servers', 'ours'], 5)).toBe(after),
);
