/*
 * Replays a short bot conversation that asks for user input, so that the cards of the compile
 * wizard can be seen one at a time or all together. Each example turns a prompt and some cards
 * into two messages, passes them to the interaction hook, and renders the interaction it returns.
 * Answers go no further than local state, which the frame shows as output. The prompt may itself
 * be an encoded earlier answer, which gives later cards something to build on.
 */
import { HalvetBotInteraction } from '@workspace-ui/components/halvet-bot/cards/halvet-bot-interaction';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { useCompileInteraction } from '@workspace-ui/modules/console/compile-wizard/use-compile-interaction';
import { useCallback, useState } from 'react';
import { CardFrame } from '../chat/card-frame';
import type { Family } from '../family';
import { SampleServerProvider } from '../sample-server-provider';

/**
 * Used for the prompt's context, the source card's suggestion and the blocked target, so those
 * agree with each other.
 */
const SOURCES = ['halvet://resources/payments-api', 'halvet://resources/handbook'];

const SKILL = 'halvet://system/compile/example-skills/llm-wiki/SKILL.md';

/**
 * The keys are card types without their prefix, and card derives both its parameter type and its
 * default payload from them. A new card type is added by adding a key here.
 */
const PAYLOADS = {
  output_type: {
    options: [
      { label: 'Wiki', value: 'wiki' },
      { label: 'Report', value: 'daily_report' },
    ],
    suggested_value: 'wiki',
  },
  source: { suggested_values: SOURCES },
  target: { suggested_value: 'halvet://resources/team-wiki' },
  name: { suggested_value: 'Team Notes' },
  skill: { candidates: [{ label: 'llm-wiki', uri: SKILL }] },
  instruction: {},
  schedule: { initial_value: { frequency: 'weekly', time: '07:05', weekday: 'wednesday' } },
};

/**
 * With one argument the sample payload is used, so card('name') gives 'compile_name' with the
 * suggestion 'Team Notes'. A second argument replaces that payload as a whole and is not merged
 * with it.
 */
const card = (type: keyof typeof PAYLOADS, payload: object = PAYLOADS[type]) => ({
  card_type: `compile_${type}`,
  title: type,
  payload,
});

/**
 * The user message carries the prompt and the sources as context parts. The assistant message is a
 * completed tool call whose output holds the cards, and that is where the interaction hook gets
 * them from.
 */
function conversation(prompt: string, cards: object[]): HalvetBotMessage[] {
  const output = { schema_version: '1.0', cards };
  const pointedAt = SOURCES.map((uri) => ({ type: 'context' as const, contextType: 'resource', uri }));
  return [
    { id: 'prompt', role: 'user', parts: [{ type: 'text', text: prompt }, ...pointedAt] },
    {
      id: 'reply',
      role: 'assistant',
      parts: [{ type: 'tool', id: 'call', name: 'request_user_input', status: 'completed', output }],
    },
  ];
}

/** An earlier answer of the user, which the cards build on. It also rules out the confirmation card. */
const earlierAnswers = (answers: Record<string, unknown>) =>
  JSON.stringify({
    type: 'request_user_input_response',
    schema_version: '1.0',
    answers: Object.entries(answers).map(([type, value]) => ({ card_type: `compile_${type}`, value })),
  });

/**
 * Sent as the prompt of the single-card examples, so those cards start with the output type and
 * name already answered.
 */
const WIKI = earlierAnswers({ output_type: 'wiki', name: 'Team Notes' });

function Wizard({ prompt, cards }: { prompt: string; cards: object[] }) {
  // Built once per mount, so the hook receives the same messages array when sending an answer
  // causes a re-render.
  const [messages] = useState(() => conversation(prompt, cards));
  const [sent, setSent] = useState('');
  // Reports delivery at once and resolves to true, as if the message had been accepted.
  // useCallback with no dependencies keeps one identity across renders.
  const send = useCallback(async (text: string, onDelivered: () => void) => {
    setSent(text);
    onDelivered();
    return true;
  }, []);
  // The interaction can be absent, in which case the frame shows only the output. Opened URIs also
  // go to setSent, so they appear in the same place as answers.
  const { interaction } = useCompileInteraction(
    {
      messages,
      status: 'idle',
      send,
      abort: async () => {},
      interruptUnheard: async () => {},
      tracking: { track: () => '' },
    },
    { enabled: true, onOpenUri: setSent },
  );
  return <CardFrame output={sent}>{interaction && <HalvetBotInteraction {...interaction} />}</CardFrame>;
}

/**
 * Takes its arguments now and returns a component for the gallery to render later, which lets the
 * list below read as plain data.
 */
const example =
  (prompt: string, ...cards: object[]) =>
  () => (
    <SampleServerProvider>
      <Wizard prompt={prompt} cards={cards} />
    </SampleServerProvider>
  );

export default {
  title: 'Compile wizard',
  examples: {
    'All cards': example(
      'Wiki',
      card('output_type'),
      card('source'),
      card('target'),
      card('name'),
      card('skill'),
      card('instruction'),
      card('schedule'),
    ),
    'Output type': example(WIKI, card('output_type')),
    Source: example(WIKI, card('source')),
    Name: example(WIKI, card('name')),
    Target: example(WIKI, card('target')),
    'Blocked target': example(
      earlierAnswers({ source: SOURCES }),
      card('target', { suggested_value: `${SOURCES[0]}/wiki` }),
    ),
    Skill: example(WIKI, card('skill')),
    Instruction: example(WIKI, card('instruction')),
    Schedule: example(WIKI, card('schedule')),
  },
} satisfies Family;
