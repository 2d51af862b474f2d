/*
 * Builds cards, tool output and messages in the shape the conversation holds them, for use in
 * tests. `card` makes one wire card, `cardsOutput` wraps cards in a versioned payload, and
 * `requestMessage` places that in a completed tool call.
 */
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';

const SKILL = 'halvet://system/compile/example-skills/llm-wiki/SKILL.md';

/**
 * The keys double as card types and titles: `name` gives the type `compile_name` and the title
 * `name`. Suggested values for the output type and the skill also occur among their choices.
 */
const PAYLOADS = {
  output_type: {
    options: [
      { label: 'Wiki', value: 'wiki' },
      { label: '日报', value: 'daily_report' },
    ],
    suggested_value: 'wiki',
  },
  source: { suggested_values: ['halvet://resources/docs'] },
  target: { suggested_value: 'halvet://resources/out' },
  name: { suggested_value: 'Team Notes' },
  skill: { candidates: [{ label: 'llm-wiki', uri: SKILL }], suggested_value: SKILL },
  instruction: {},
  schedule: { initial_value: { frequency: 'weekly', time: '07:05', weekday: 'wednesday' } },
};

/** A card as the bot sends it, with a usable suggestion unless `payload` replaces it. */
export const card = (type: keyof typeof PAYLOADS, payload: object = PAYLOADS[type]) => ({
  card_type: `compile_${type}`,
  title: type,
  payload,
});

export const cardsOutput = (cards: object[]) => ({ schema_version: '1.0', cards });

export const userMessage = (text: string): HalvetBotMessage => ({
  id: crypto.randomUUID(),
  role: 'user',
  parts: [{ type: 'text', text }],
});

/**
 * The tool call id is fixed by default, so a test can write a response to `call`. Pass another id
 * when one history holds two requests.
 */
export const requestMessage = (cards: object[], id = 'call'): HalvetBotMessage => ({
  id: crypto.randomUUID(),
  role: 'assistant',
  parts: [{ type: 'tool', id, name: 'request_user_input', status: 'completed', output: cardsOutput(cards) }],
});
