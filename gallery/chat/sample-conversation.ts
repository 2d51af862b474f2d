/*
 * Provides a sample chat of three messages, a question, an answer with reasoning and tool calls,
 * and a failure, and stretches its first two into a chat of the wanted length.
 */
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';

const GUIDE = 'halvet://resources/payments/callbacks.md';
const CREATED_AT = '2025-03-07T09:05:00Z';

/**
 * Mixes link targets on purpose: a web address, a local path and an address without a scheme, next
 * to a bare resource URI in the text.
 */
const ANSWER = `Callbacks are **signed** and retried for a day[^1]. See ${GUIDE}.

- The [status page](https://example.com/status) lists outages.
- [A local file](/home/me/a.md) and [another host](//host/page) are not links.

\`\`\`js
const isValid = verify(body, headers['x-signature']); // 校验签名
\`\`\`

[^1]: With a growing delay.`;

/**
 * The question and the answer must stay in the first two places, because longConversation picks
 * them by index. The number in the tool input is beyond what a JavaScript number holds exactly, so
 * parsing and printing it again would change its last digits.
 */
export const SAMPLE_CONVERSATION: HalvetBotMessage[] = [
  {
    id: 'question',
    role: 'user',
    createdAt: CREATED_AT,
    parts: [{ type: 'text', text: '支付回调是怎样处理的？' }],
    references: [{ uri: GUIDE, name: 'callbacks.md', type: 'file' }],
  },
  {
    id: 'answer',
    role: 'assistant',
    createdAt: CREATED_AT,
    action: { key: 'commit-session', label: '抽取长期记忆', appearance: 'pill' },
    parts: [
      { type: 'reasoning', text: 'I should search the resources first.', durationMs: 1200 },
      {
        type: 'tool',
        id: 'find',
        name: 'find',
        status: 'completed',
        input: '{"query":"callbacks","after":12345678901234567890}',
        results: [{ uri: GUIDE, score: 0.87654 }],
        durationMs: 2100,
      },
      {
        type: 'tool',
        id: 'read',
        name: 'read',
        status: 'error',
        output: 'Not found: halvet://resources/old.md',
      },
      { type: 'text', text: ANSWER },
    ],
  },
  {
    id: 'failure',
    role: 'system',
    tone: 'error',
    clientError: { requestId: '20250307090512-7F3A' },
    parts: [{ type: 'text', text: 'The connection was closed.' }],
  },
];

/** Returns `count` messages: questions and answers in turn. */
export function longConversation(count: number): HalvetBotMessage[] {
  // The id comes after the spread, so it replaces the copied one and stays unique. The copies
  // share their parts arrays with the sample, so changing one in place would change them all.
  return Array.from({ length: count }, (_, index) => ({
    ...SAMPLE_CONVERSATION[index % 2]!,
    id: `message-${index + 1}`,
    references: undefined,
    action: undefined,
  }));
}
