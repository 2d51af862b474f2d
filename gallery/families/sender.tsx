/*
 * Shows the message input with plain text, with a prefilled template of tags, with controls around
 * it, and disabled. All four go through one wrapper, which supplies shared editor settings, keeps
 * the last sent value, empties the input and prints that value as text. A value is a list of typed
 * parts, and the template, the suggestions and the emptying all use that shape.
 */
import { MediaTagIcon } from '@agent-ui/chat/media/media-tag-icon';
import { Helper } from '@agent-ui/chat/sender/controls/helper';
import { ModeSelect } from '@agent-ui/chat/sender/controls/mode-select';
import { SelectButton } from '@agent-ui/chat/sender/controls/select-button';
import { ToggleButton } from '@agent-ui/chat/sender/controls/toggle-button';
import type { RichTextAreaProps } from '@agent-ui/chat/sender/editor/rich-text-area-props';
import { Sender } from '@agent-ui/chat/sender/sender';
import type { SenderHandle, SenderProps } from '@agent-ui/chat/sender/sender-props';
import { MediaTagSlot } from '@agent-ui/chat/sender/tags/media-tag-slot';
import { type SenderValue, textToValue, valueToText } from '@agent-ui/chat/sender/value/sender-value';
import { type RefObject, useRef, useState } from 'react';
import { type Family, say } from '../family';

/**
 * Editor settings shared by the examples. The `MediaTagSlot` extension belongs with the mention
 * handler below, which inserts `mediaTagSlot` nodes.
 */
const AREA: RichTextAreaProps = {
  linkTagConfig: true,
  longTextPasteConfig: true,
  extensions: [MediaTagSlot],
  mentionConfig: {
    renderIcon: ({ tagType, src }, className) => (
      <MediaTagIcon type={tagType} src={src} className={className} />
    ),
    option: [
      { label: 'timetable.pdf', tagType: 'pdf' },
      { label: 'pier-1.jpg', tagType: 'image' },
      { label: 'announcement.mp3', tagType: 'audio' },
      { label: 'notes.md', tagType: 'file' },
    ],
    // Inserting at a range replaces what the range covers, so the tag takes the place of the text
    // there. The label doubles as the value: choosing `notes.md` gives a tag with that label and
    // value and the type `file`.
    onSelect: (item, { editor, range }) =>
      editor.commands.insertContentAt(range, { type: 'mediaTagSlot', attrs: { ...item, value: item.label } }),
  },
  commandPanelConfig: {
    option: [
      {
        title: 'Skills',
        items: [
          { label: 'summarize', description: 'Sum up a file' },
          { label: 'deploy', description: 'Needs a key', disabled: true },
          { label: 'translate', description: 'Between Chinese and English', suffix: 'new' },
        ],
      },
    ],
    // Carries over just the label, as both value and label; the description and the suffix are not
    // stored in the tag.
    onSelect: ({ label }, { editor, range }) =>
      editor.commands.insertContentAt(range, { type: 'skillTagSlot', attrs: { value: label, label } }),
  },
};

/**
 * Turns labels into option objects, so `choices('1.9', '1.10')` gives `[{ label: '1.9' }, { label:
 * '1.10' }]`. The options have no separate value, which is why the template names its chosen
 * version by the label, `1.10`.
 */
const choices = (...labels: string[]) => labels.map((label) => ({ label }));

const TEMPLATE: SenderValue = [
  { type: 'modeTagSlot', attrs: { value: 'write', label: '写作', tips: '按模板写作' } },
  { type: 'text', text: '为版本' },
  { type: 'selectSlot', attrs: { value: '1.10', options: choices('1.9', '1.10'), title: '版本' } },
  { type: 'text', text: '写一份面向' },
  {
    type: 'selectSlot',
    attrs: { isMultiple: true, options: choices('乘客', '船员', '检票员'), title: '读者' },
  },
  { type: 'text', text: '的说明，主题是' },
  { type: 'inputSlot', attrs: { placeholder: '输入主题' } },
  { type: 'hardBreak' },
  { type: 'skillTagSlot', attrs: { value: 'summarize', label: 'summarize' } },
  { type: 'mediaTagSlot', attrs: { value: 'timetable', label: 'timetable.pdf', tagType: 'pdf' } },
  { type: 'linkTagSlot', attrs: { src: 'https://www.example.com/ferries?day=1' } },
  { type: 'longTextTagSlot', attrs: { label: '检票机日志', content: '06:45 gate 3 offline\n'.repeat(300) } },
];

/** Shows each sent message below the input, and empties the input as a host would. */
function SenderWithLog({
  senderRef,
  ...sender
}: SenderProps & { senderRef?: RefObject<SenderHandle | null> }) {
  // Created even when the caller passes a ref, because hooks must run in the same order on each
  // render. The caller's ref then wins, so that its own code and this wrapper act on the same
  // input.
  const ownRef = useRef<SenderHandle>(null);
  const ref = senderRef ?? ownRef;
  // Undefined until the first send, which keeps the output element off the page.
  const [sent, setSent] = useState<SenderValue>();
  return (
    <div className="gallery-column" style={{ width: 560 }}>
      <Sender
        richTextAreaProps={{
          ...AREA,
          placeholder: say('输入消息，@ 引用文件，/ 使用技能', 'Type a message, @ for files, / for skills'),
        }}
        {...sender}
        ref={ref}
        onSend={(_, { content }) => {
          // This handler stands after the spread of the example's props, so it also replaces an
          // `onSend` that an example passes in. The ref is protected in the same way.
          setSent(content);
          ref.current?.setValue([]);
        }}
      />
      {sent && (
        <output data-value={JSON.stringify(sent)} style={{ whiteSpace: 'pre-wrap' }}>
          {valueToText(sent)}
        </output>
      )}
    </div>
  );
}

/**
 * Puts suggestions above the input and selectors below it. A clicked suggestion is turned into a
 * value and written through the ref that the wrapper shares. The footer places the Sender's own
 * send button itself, and the empty span with `flex: 1` takes up the free width, which pushes that
 * button to the right end.
 */
function Controls() {
  const senderRef = useRef<SenderHandle>(null);
  const modes = [
    { value: 'chat', label: say('对话', 'Chat') },
    { value: 'agent', label: say('智能体', 'Agent') },
  ];
  // The button label in the footer takes just `label` from the chosen depth, so the description is
  // not part of the button's text.
  const depths = [
    { value: 'fast', label: say('快速', 'Fast'), description: say('立即回答', 'Answers at once') },
    { value: 'deep', label: say('深入', 'Deep'), description: say('先思考再回答', 'Thinks first') },
  ];
  return (
    <SenderWithLog
      senderRef={senderRef}
      glow
      renderHeader={() => (
        <Helper
          textList={[
            say('总结今天的记录', "Sum up today's records"),
            say('查找离线检票机', 'Find offline gates'),
          ]}
          onClick={(text) => senderRef.current?.setValue(textToValue(text))}
        />
      )}
      renderFooter={({ components }) => (
        <div style={{ display: 'flex', gap: 8 }}>
          <ModeSelect options={modes} defaultValue="chat" docUrl="https://example.com/modes" />
          <SelectButton options={depths} defaultValue="fast" buttonLabel={(chosen) => chosen?.label} />
          <ToggleButton defaultValue>{say('联网', 'Web')}</ToggleButton>
          <span style={{ flex: 1 }} />
          {components.sendBtnComponent}
        </div>
      )}
    />
  );
}

export default {
  title: 'Message input',
  examples: {
    Text: () => <SenderWithLog />,
    Tags: () => <SenderWithLog defaultContent={TEMPLATE} />,
    Controls,
    // The `richTextAreaProps` given here replace the wrapper's object as a whole; they are not
    // merged with it. This input therefore has none of the shared mention, command and paste
    // settings, and must bring its own placeholder.
    Disabled: () => (
      <SenderWithLog
        sendDisabled
        sendTip={say('尚未连接', 'Not connected')}
        richTextAreaProps={{ disabled: true, minRows: 1, placeholder: say('尚未连接', 'Not connected') }}
      />
    ),
  },
} satisfies Family;
