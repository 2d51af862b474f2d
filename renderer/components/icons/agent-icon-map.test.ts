/*
 * Fails if an agent's mark names an image that wasn't found.
 */
import { expect, test } from 'vitest';
import { AgentIconMap } from './agent-icon-map';

test('the image of every mark exists', () => {
  expect([...AgentIconMap].filter(([, image]) => !image)).toEqual([]);
});
