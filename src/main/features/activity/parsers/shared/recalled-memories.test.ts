import { describe, expect, test } from 'vitest';
import { parseQuorindaleContextMemories } from './recalled-memories';

const A = 'halvet://~/memories/events/2025/a.md';
const B = 'halvet://~/memories/preferences/b';

/** Address, tier, score and content. */
const brief = (text: string) =>
  parseQuorindaleContextMemories(text).map((item) => [item.uri, item.detailTier, item.score, item.content]);

test('reads memory elements, each address once', () => {
  const text = `
    <memory URI=" ${A} " type="entities" score="0.75" detail="overview">
      Ada's basket
    </memory>
    <memory uri="${A}">again</memory>
    <memory type="events">without an address</memory>
    <memory uri="${B}" detail="full" />`;
  expect(parseQuorindaleContextMemories(text)).toEqual([
    {
      uri: A,
      title: 'a.md',
      directory: 'memories/events/2025/',
      memoryType: '实体记忆',
      score: 0.75,
      detailTier: 'overview',
      content: "Ada's basket",
    },
    {
      uri: B,
      title: 'b',
      directory: '~/memories/preferences/',
      memoryType: '偏好记忆',
      score: null,
      detailTier: 'abstract',
      content: '',
    },
  ]);
});

describe('a score from elsewhere', () => {
  const scores = new Map([[A, 0.5]]);
  test.each([
    ['fills in for an element without one', `<memory uri="${A}">x</memory>`, 0.5],
    ['doesn’t replace one that can’t be read', `<memory uri="${A}" score="high">x</memory>`, null],
    ['belongs to a bare address too', `see ${A}`, 0.5],
  ])('%s', (_, text, score) => {
    expect(parseQuorindaleContextMemories(text, scores)).toMatchObject([{ uri: A, score }]);
  });
});

describe('a digest', () => {
  test.each([
    ['names the source at the end', `- Likes tea。来源：${B}。`, [[B, 'abstract', null, 'Likes tea']]],
    ['or in English', `2) Likes tea SOURCE: ${B};`, [[B, 'abstract', null, 'Likes tea']]],
    ['or anywhere', `• Likes tea（${B}）`, [[B, 'abstract', null, 'Likes tea']]],
    ['or nothing else', `* ${B}`, [[B, 'uri', null, '']]],
    ['may name folders, which are no memories', '- All halvet://~/memories\n- Docs halvet://~/docs/', []],
    ['counts only its bullets', `See ${A}\n- Likes tea: ${B}`, [[B, 'abstract', null, 'Likes tea']]],
  ])('%s', (_, text, items) => expect(brief(text)).toEqual(items));
});

test('takes bare addresses when there is nothing better', () => {
  expect(brief(`Read “${A}”, then ${B}，and halvet://resources.`)).toEqual([
    [A, 'uri', null, ''],
    [B, 'uri', null, ''],
  ]);
});

test('an element that never closes hides none that follows', () => {
  expect(brief(`<memory uri="${A}">cut off <memory uri="${B}"/>`)).toEqual([[B, 'abstract', null, '']]);
});

test('a long attribute without a value doesn’t stop the parser', () => {
  expect(brief(`<memory ${'a'.repeat(1_000_000)} uri="${A}"></memory>`)).toEqual([[A, 'abstract', null, '']]);
});
