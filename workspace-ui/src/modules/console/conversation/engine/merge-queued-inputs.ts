import { readCompileResponse } from '../../compile-wizard/protocol/compile-response';
import type { ChatInput } from '../../options/bot-service';

/** Adds the inputs that never reached the bot to the next one, as context. */
export function mergeQueuedInputs(undelivered: readonly ChatInput[], input: ChatInput): ChatInput {
  const earlier = undelivered.filter((queued) => !isSuperseded(queued, input));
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

/** A newer answer to the same cards replaces the older one. */
function isSuperseded(queued: ChatInput, input: ChatInput): boolean {
  if (queued.attachments.length || queued.references?.length) return false;
  const [older, newer] = [queued, input].map(({ text }) => readCompileResponse(text));
  return older !== undefined && newer !== undefined && older.toolCallId === newer.toolCallId;
}
