/*
 * Shows message parts, file cards and a copy button on their own, without the bot panel around
 * them, which is why the panel's stylesheet is imported here. Each example keeps the last thing a
 * callback reported in state, and the frame prints it, so a click has a result that can be seen.
 */
import '@workspace-ui/components/halvet-bot/halvet-bot.css';
import { useUiLocale } from '@ui-base/language/locale-context';
import { CopyButton } from '@workspace-ui/components/halvet-bot/copying/copy-button';
import { UserMessageFileList } from '@workspace-ui/components/halvet-bot/list/user-message-file-list';
import type { HalvetBotPart, TextPart } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { BotPart } from '@workspace-ui/components/halvet-bot/parts/bot-part';
import { MessageContext } from '@workspace-ui/components/halvet-bot/parts/message-context';
import { useBotTexts } from '@workspace-ui/components/halvet-bot/texts/halvet-bot-texts';
import { CheckIcon, LinkIcon } from '@workspace-ui/icons/interface-icons';
import { useState } from 'react';
import { CardFrame } from '../chat/card-frame';
import { type Family, say } from '../family';

const GUIDE = 'halvet://resources/design-notes/payment-callbacks.md';

/**
 * The type leaves out text parts, so adding one fails the type check. Each part must have a type
 * of its own, because the type serves as the React key below.
 */
const PARTS: Exclude<HalvetBotPart, TextPart>[] = [
  { type: 'iteration', iteration: 2 },
  { type: 'reasoning', text: 'I should search the resources first.', running: true, durationMs: 1600 },
  { type: 'tool', id: 't', name: 'find', status: 'running', input: { query: 'callbacks' }, durationMs: 420 },
  { type: 'tool_result', id: 'r', output: 'Not found: old.md', isError: true },
  { type: 'context', uri: GUIDE, abstract: 'How callbacks are signed and retried' },
  { type: 'attachment', name: 'payment-callbacks.md', uri: GUIDE },
];

function SingleParts() {
  const [opened, setOpened] = useState('');
  // Stands in for what the parts otherwise read from a surrounding message list. Opening a URI
  // prints it in the frame, while message actions have no effect here.
  const environment = {
    texts: useBotTexts(),
    locale: useUiLocale(),
    onOpenUri: setOpened,
    onMessageAction() {},
    debugText: () => '',
  };
  return (
    <CardFrame output={opened}>
      <MessageContext value={environment}>
        <div style={{ display: 'grid', gap: 8 }}>
          {PARTS.map((part) => (
            <BotPart key={part.type} part={part} />
          ))}
        </div>
      </MessageContext>
    </CardFrame>
  );
}

/**
 * The three items differ in what they allow: a link with an address, a PDF with a preview and its
 * own tip, and a file that has no preview but can be closed. Closing only prints a word; the list
 * is fixed, so the item stays.
 */
function FileCards() {
  const [output, setOutput] = useState('');
  return (
    <CardFrame output={output}>
      <UserMessageFileList
        items={[
          { title: 'example.com', type: 'link', url: 'https://example.com/' },
          {
            title: 'Settlement report for the first quarter.pdf',
            type: 'pdf',
            previewTip: say('点击预览', 'Click to preview'),
            onPreview: () => setOutput('preview'),
          },
          { title: 'notes.txt', previewEnabled: false, closable: true, onClose: () => setOutput('close') },
        ]}
      />
    </CardFrame>
  );
}

/**
 * The text is a function, so the time is taken when the button asks for it and two copies give
 * different results. The icon depends on the copied state, and the frame prints what onCopy
 * reports, which can be compared with the clipboard.
 */
function CustomCopyButton() {
  const [copied, setCopied] = useState('');
  return (
    <CardFrame output={copied}>
      <CopyButton
        text={() => new Date().toISOString()}
        feedbackIdentity="time"
        labels={{ copied: say('时间已复制', 'Time copied') }}
        failureLabel={say('无法复制时间', 'Could not copy the time')}
        renderIcon={(isCopied) => (isCopied ? <CheckIcon /> : <LinkIcon />)}
        onCopy={setCopied}
      />
    </CardFrame>
  );
}

export default {
  title: 'Bot message parts',
  examples: { 'Outside a timeline': SingleParts, 'File cards': FileCards, 'Copy button': CustomCopyButton },
} satisfies Family;
