import { expect, test } from 'vitest';
import { createTurn } from '../parsers/shared/session-turns';
import { computeSessionContentSignature, isSessionSyncUpToDate } from './content-signature';

function session(...turns: { userPrompt: string; completedAt?: string }[]) {
  return {
    turns: turns.map(({ userPrompt, completedAt }, index) => ({
      ...createTurn({ turnIndex: index + 1, userPrompt, startedAt: `T${index + 2}` }),
      assistantReply: index === 0 ? 'ok' : '',
      completedAt,
    })),
  };
}

const STORED = session({ userPrompt: 'Hi 😀' }, { userPrompt: 'x', completedAt: 'T3' });
// sha1 of "2|1:5:2:T2|2:1:0:T3"
const SIGNATURE = '58db1ec5fd65c2e5';

test('the signature is the one that older versions have stored', () => {
  expect(computeSessionContentSignature(STORED)).toBe(SIGNATURE);
});

test.each([
  ['an unchanged session', { turnCount: 2, contentSignature: SIGNATURE }, STORED, true],
  [
    'a grown prompt',
    { turnCount: 2, contentSignature: SIGNATURE },
    session({ userPrompt: 'Hi' }, { userPrompt: 'x' }),
    false,
  ],
  ['an old record, for as many turns as it has', { turnCount: 2 }, STORED, true],
  ['an old record of a session that has grown', { turnCount: 1 }, STORED, false],
  ['no record', undefined, STORED, false],
])('%s', (_, record, detail, upToDate) => expect(isSessionSyncUpToDate(record, detail)).toBe(upToDate));
