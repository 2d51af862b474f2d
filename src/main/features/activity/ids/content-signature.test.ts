import { expect, test } from 'vitest';
import { createTurn } from '../parsers/shared/session-turns';
import { computeSessionContentSignature } from './content-signature';

test('the signature is the one that older versions have stored', () => {
  const turns = [
    { ...createTurn({ turnIndex: 1, userPrompt: 'Hi 😀', startedAt: 'T2' }), assistantReply: 'ok' },
    { ...createTurn({ turnIndex: 2, userPrompt: 'x', startedAt: 'T3' }), completedAt: 'T3' },
  ];
  // sha1 of "2|1:5:2:T2|2:1:0:T3"
  expect(computeSessionContentSignature({ turns })).toBe('58db1ec5fd65c2e5');
});
