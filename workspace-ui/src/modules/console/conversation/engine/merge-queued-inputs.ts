import type { ChatInput } from '../../options/bot-service';

/** Adds the inputs that never reached the bot to the next one, as context. */
export function mergeQueuedInputs(earlier: readonly ChatInput[], input: ChatInput): ChatInput {
  if (earlier.length === 0) return input;
  const all = [...earlier, input];
  return {
    text: [
      'Earlier user inputs (context only; do not answer them separately):',
      JSON.stringify(earlier.map(({ text }) => text)),
      'Current user input:',
      input.text,
    ].join('\n\n'),
    attachments: all.flatMap(({ attachments }) => attachments),
    references: all.flatMap(({ references = [] }) => references),
  };
}
