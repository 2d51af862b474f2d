import { expect, test } from 'vitest';
import { classifyMemoryCategory, parseMemoryDiffPayload } from './memory-diff';

const entry = (name: string, fields = {}) => ({ uri: `halvet://~/memories/events/${name}.md`, ...fields });

test.each<[string, unknown, string[]]>([
  [
    'the usual lists',
    { operations: { deletes: [entry('c')], adds: [entry('a')], updates: [entry('b')] } },
    ['add a.md', 'update b.md', 'delete c.md'],
  ],
  [
    'older names, at the top',
    { adds: null, added: [entry('a')], removed: [entry('b')] },
    ['add a.md', 'delete b.md'],
  ],
  ['a list that is none', { adds: 'x', added: [entry('a')] }, []],
  [
    'one list of everything',
    {
      adds: [],
      changes: [
        entry('a', { op: 'Removed' }),
        entry('b', { operation: 'MODIFY' }),
        entry('c'),
        { op: 'add' },
      ],
    },
    ['delete a.md', 'update b.md', 'add c.md'],
  ],
  ['no diff', 'nonsense', []],
])('a memory diff: %s', (_, payload, changes) => {
  expect(parseMemoryDiffPayload(payload).changes.map(({ op, fileName }) => `${op} ${fileName}`)).toEqual(
    changes,
  );
});

test('a change shows what it is about, and a lesson is an experience', () => {
  const uri = 'halvet://~/memories/experiences/retries.md';
  const { changes, experience, memoryCategories } = parseMemoryDiffPayload({
    updates: [
      { uri, before: 'a', after: '---\ntags: x\n---\n# Retries\nThree are enough.' },
      entry('b', { after: 'same', before: 'same' }),
    ],
  });
  expect(changes[0]).toMatchObject({
    summary: 'Retries Three are enough.',
    diffPreview: '变更前：\na\n\n变更后：\n---\ntags: x\n---\n# Retries\nThree are enough.',
  });
  expect(changes[1]!.diffPreview).toBe('same');
  expect(experience).toEqual({ title: 'retries', summary: 'Retries Three are enough.', uri });
  expect(memoryCategories).toEqual({ experiences: 1, events: 1 });
});

test.each([
  [undefined, 'halvet://~/memories/profile.md', 'profile'],
  ['identity', 'halvet://~/x.md', 'soul'],
  ['Case', undefined, 'cases'],
  [undefined, 'halvet://~/memories/notes/a.md', 'other'],
  ['preference', 'halvet://~/memories/events/a.md', 'events'],
])('the category of type %s at %s is %s', (type, uri, category) => {
  expect(classifyMemoryCategory(type, uri)).toBe(category);
});
