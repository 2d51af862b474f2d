/*
 * Shows the bot's interaction cards with sample requests and prints what each one submits as JSON
 * below it. The request builders are functions, so their texts are looked up at each render
 * instead of once at load. All examples go through the same wrapper, which holds the last answer;
 * the target example also needs the sample server around it.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { useContextReferences } from '@workspace-ui/components/context-picker/references/use-context-references';
import { buildConfirmationRequest } from '@workspace-ui/components/halvet-bot/cards/confirmation/build-confirmation-request';
import { HalvetBotInteraction } from '@workspace-ui/components/halvet-bot/cards/halvet-bot-interaction';
import type { InteractionProps } from '@workspace-ui/components/halvet-bot/cards/interaction-props';
import type {
  ChoiceRequest,
  ScheduleRequest,
  TextRequest,
} from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import { useState } from 'react';
import { CardFrame } from '../chat/card-frame';
import { type Family, say } from '../family';
import { SampleServerProvider } from '../sample-server-provider';

/**
 * The initial value refers to an option by its value, not by its label, so the two have to be
 * changed together. The same request also serves as the first of the steps.
 */
const choice = (): ChoiceRequest => ({
  kind: 'choice',
  question: say('要生成什么？', 'What should it become?'),
  initialValue: 'wiki',
  allowCustomInput: true,
  options: [
    {
      label: 'Wiki',
      value: 'wiki',
      description: say('按主题整理，页面互相链接', 'Pages by subject, linked to each other'),
    },
    { label: say('日报', 'Daily report'), value: 'daily_report' },
  ],
});

const text = (): TextRequest => ({
  kind: 'text',
  question: say('还有什么要求？', 'Anything else to consider?'),
  description: say('例如读者是谁。', 'For example, who will read it.'),
});

const schedule = (): ScheduleRequest => ({
  kind: 'schedule',
  question: say('多久更新一次？', 'How often should it be updated?'),
  initialValue: { mode: 'weekly', weekday: 3 },
  timezone: 'Asia/Shanghai',
});

/**
 * The handlers follow the spread and therefore win over any of the same name in the props.
 * Cancelling empties the printed answer.
 */
function Card(props: InteractionProps) {
  const [answer, setAnswer] = useState('');
  return (
    <CardFrame output={answer}>
      <HalvetBotInteraction
        {...props}
        onSubmit={(given) => setAnswer(JSON.stringify(given))}
        onCancel={() => setAnswer('')}
      />
    </CardFrame>
  );
}

/**
 * Only the first option carries an action, so the card can be seen with and without a button
 * beside the code.
 */
function Repair() {
  const options = [
    {
      id: 'keep',
      label: say('保留较新的说法', 'Keep the newer statement'),
      code: 'timeout = 30 s',
      action: <Button size="small">{say('查看', 'View')}</Button>,
    },
    { id: 'restore', label: say('恢复较早的说法', 'Restore the earlier statement'), code: 'timeout = 10 s' },
  ];
  return (
    <Card
      request={{
        kind: 'repair',
        question: say('如何解决冲突？', 'How should the conflict be resolved?'),
        options,
      }}
    />
  );
}

function Target() {
  const { references } = useContextReferences({ enabled: true, preloadDirectory: true });
  const [uri, setUri] = useState('');
  // Worked out anew from the selected URI at each render: nothing selected gives no info, a URI
  // containing "handbook" is read-only, and any other is writable. No request is made, so checking
  // stays false.
  const permission = {
    uri,
    checking: false,
    info: uri ? { canWrite: !uri.includes('handbook') } : undefined,
  };
  return (
    <Card
      request={{
        kind: 'target',
        question: say('保存到哪里？', 'Where should it be saved?'),
        directoryPicker: {
          rows: references?.rows ?? [],
          permission,
          operations: {
            // The references may not be there yet. Until then the picker gets an empty list of
            // rows, and expanding does nothing.
            toggleExpand: (row) => references?.onExpand(row.uri),
            createDirectory: async (parent, name) => `${parent}/${name}`,
          },
          onSelectionChange: setUri,
        },
      }}
    />
  );
}

/**
 * The values cover awkward cases: a percent-encoded URI, two URIs in one value split by a line
 * break, a long path, and a number instead of a text.
 */
function Confirmation() {
  const rows = [
    {
      label: say('来源', 'Sources'),
      value: 'halvet://resources/%E6%89%8B%E5%86%8C\nhalvet://resources/payments-api/src/callbacks',
    },
    {
      label: say('输出目录', 'Output directory'),
      value: 'halvet://user/default/resources/team/notes/payments_wiki',
    },
    { label: say('页数', 'Pages'), value: 12 },
  ];
  return <Card {...buildConfirmationRequest({ rows, onEdit() {}, onConfirm() {}, onCancel() {} })} />;
}

export default {
  title: 'Bot cards',
  examples: {
    Choice: () => <Card request={choice()} />,
    Repair,
    Text: () => <Card request={text()} />,
    Schedule: () => <Card request={schedule()} />,
    // The provider has to be outside Target, because Target itself calls the hook that loads the
    // references.
    Target: () => (
      <SampleServerProvider>
        <Target />
      </SampleServerProvider>
    ),
    Steps: () => <Card request={{ kind: 'steps', steps: [choice(), text(), schedule()] }} />,
    Confirmation,
  },
} satisfies Family;
