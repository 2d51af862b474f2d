/*
 * Checks the order of the memory groups and the shortening of the skills preview.
 */
import type { LocalMemoryItem, LocalSkillItem } from '@shared/local-assets';
import { expect, test } from 'vitest';
import { groupMemories, skillsPreview } from './memory-import';

test('the agent with most files comes first, equal ones as they were found', () => {
  const files = ['a', 'b', 'c', 'c', 'b'].map((agentId) => ({ agentId }) as LocalMemoryItem);
  // b and c have two files each and b was found first; a has one.
  expect(groupMemories(files).map(({ agentId }) => agentId)).toEqual(['b', 'c', 'a']);
});

test.each([
  [12, '12'],
  [13, '12 and 1 more (13 total)'],
])('of %i skills the preview ends in "%s"', (count, end) => {
  const skills = Array.from({ length: count }, (_, index) => ({ name: `${index + 1}` }) as LocalSkillItem);
  // The names hold no comma, so the last piece is the text's end.
  expect(skillsPreview(skills, 'en-US').split(', ').at(-1)).toBe(end);
});
