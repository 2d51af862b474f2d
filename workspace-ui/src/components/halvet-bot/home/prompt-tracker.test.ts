/*
 * Inserts a prompt, applies one edit and inserts a second prompt, to check when the first is
 * replaced.
 */
import { expect, test } from 'vitest';
import { PromptTracker } from './prompt-tracker';

// In the third row the "x" moves "Paa" from 0–3 to 1–4, so "Q" replaces it there.
test.each<[string, string, string, number | undefined, string]>([
  ['replaces an untouched prompt', ' ', 'Paa', undefined, 'Q'],
  ['keeps the text before it', 'typed', 'typed\nPaa', undefined, 'typed\nQ'],
  ['follows it when text is typed before it', '', 'xPaa', 1, 'xQ'],
  ['keeps the text after it', '', 'Paaa', 4, 'Qa'],
  ['keeps an edited prompt', '', 'Pba', 2, 'Pba\nQ'],
  ['keeps a prompt after an edit that it cannot place', '', 'PPaa', undefined, 'PPaa\nQ'],
])('a second prompt %s', (_, draft, edited, caret, expected) => {
  const tracker = new PromptTracker(draft);
  tracker.insert(draft, 'Paa');
  tracker.edit(edited, caret);
  expect(tracker.insert(edited, 'Q')).toBe(expected);
});
