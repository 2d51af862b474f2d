import { expect, test } from 'vitest';
import { splitChangeUri, summarizeContent } from './memory-changes';

test.each([
  ['---\ntype: event\n---\n# Trip\n\n## To  Oslo\nin May', 'Trip To Oslo in May'],
  ['---\ntype: event\n---\n', ''],
  ['x'.repeat(181), `${'x'.repeat(179)}…`],
  [undefined, ''],
])('the memory %j is summed up as %j', (text, summary) => expect(summarizeContent(text)).toBe(summary));

test.each([
  ['halvet://user/ada/memories/events/2024/trip.md', 'trip.md', 'memories/events/2024/'],
  ['halvet://resources/', 'resources', ''],
])('%s shows as its name and the folders before it', (uri, fileName, directory) => {
  expect(splitChangeUri(uri)).toEqual({ fileName, directory });
});
