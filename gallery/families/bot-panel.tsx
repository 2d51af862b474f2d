/*
 * Runs the whole bot panel with a small host around it that keeps messages, draft, sessions,
 * references and uploads in local state. Sending appends the user's message and starts a sample
 * answer that grows frame by frame; that answer becomes a message of its own only when the user
 * cancels. The examples differ just in the history they start with.
 */
import { useContextReferences } from '@workspace-ui/components/context-picker/references/use-context-references';
import { useAttachmentUploads } from '@workspace-ui/components/halvet-bot/attachments/use-attachment-uploads';
import type { ComposerSendPayload } from '@workspace-ui/components/halvet-bot/composer/composer-props';
import { HalvetBot } from '@workspace-ui/components/halvet-bot/halvet-bot';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { SessionHeaderModel } from '@workspace-ui/components/halvet-bot/sessions/session-header-model';
import { UiIcon } from '@workspace-ui/icons/ui-icon';
import { useMemo, useState } from 'react';
import { LONG_TEXTS } from '../chat/sample-answers';
import { longConversation, SAMPLE_CONVERSATION } from '../chat/sample-conversation';
import { SAMPLE_UPLOADS } from '../chat/sample-uploads';
import { useStreamedText } from '../chat/use-streamed-text';
import { type Family, say } from '../family';
import { SampleServerProvider } from '../sample-server-provider';

/**
 * Read once at load, so another width needs a reload of the page.
 */
const WIDTH = Number(new URLSearchParams(location.search).get('width') ?? 760);
const FRAME = { width: WIDTH, height: 720, border: '1px solid var(--kx-ui-color-border)' };
/**
 * Built once at load and shared by the examples, so a render does not repeat the work.
 */
const ANSWER = LONG_TEXTS.answer();

/**
 * Keeps twelve sessions in memory, the newest first: each is dated one day before the one above
 * it. The padding gives every id a last group of twelve digits, such as 000000000003 for index 3.
 */
function useSampleSessions(): SessionHeaderModel {
  const [items, setItems] = useState(() =>
    Array.from({ length: 12 }, (_, index) => ({
      id: `5b1f6c0e-8a4d-4c57-9e21-${String(index).padStart(12, '0')}`,
      title: index % 2 ? `支付回调 ${index}` : `How are the callbacks of payment provider ${index} retried?`,
      updatedAt: new Date(2025, 2, 20 - index, 9, 5).toISOString(),
    })),
  );
  const [currentId, setCurrentId] = useState(items[1]?.id);
  return {
    scopeKey: 'gallery',
    items,
    currentId,
    currentUri: `halvet://session/${currentId}`,
    onSelect: setCurrentId,
    // A new session is simply no current id; it gets no entry in the list.
    onNew: () => setCurrentId(undefined),
    onRename: (id, title) => setItems(items.map((item) => (item.id === id ? { ...item, title } : item))),
    onRemove: (id) => setItems(items.filter((item) => item.id !== id)),
  };
}

/** A host that answers the first message with a long streamed text. */
function SampleHost({ history }: { history(): HalvetBotMessage[] }) {
  // The function is passed uncalled, so React runs it for the first render only and a history of a
  // thousand messages is not rebuilt each time.
  const [messages, setMessages] = useState(history);
  const [draft, setDraft] = useState('');
  const [openedUri, setOpenedUri] = useState('');
  const [isSending, setSending] = useState(false);
  // Grows by 30 characters a frame while sending, so the 40,000 characters take over 1,300 frames.
  // The length reached is kept when sending stops.
  const text = useStreamedText(ANSWER, isSending);
  // The memo keeps the same object until the text grows, so typing in the draft does not look like
  // a new piece of the answer. Before the first piece there are no parts.
  const streaming = useMemo(() => ({ parts: text ? [{ type: 'text', text } as const] : [] }), [text]);
  const { references, clearReferences } = useContextReferences({ enabled: true });
  const uploads = useAttachmentUploads(SAMPLE_UPLOADS, undefined);
  const sessions = useSampleSessions();

  // Extends the messages of the current render, so a second call in the same handler would
  // overwrite the first. The id and the time come last and replace any in the message.
  const append = (message: Omit<HalvetBotMessage, 'id'>) =>
    setMessages([...messages, { ...message, id: crypto.randomUUID(), createdAt: new Date().toISOString() }]);
  // Only the names of the attachments go into the message. Sending during an answer is possible
  // too: the message is appended and the running answer goes on.
  const send = (payload: ComposerSendPayload) => {
    const files = payload.attachments.map(({ name }) => ({ type: 'attachment', name }) as const);
    append({
      role: 'user',
      parts: [{ type: 'text', text: payload.text }, ...files],
      references: payload.references,
    });
    setDraft('');
    clearReferences();
    uploads.removeSent(payload.attachments);
    setSending(true);
  };
  // Stores the text streamed so far before the streaming props are withdrawn, so what was already
  // on screen stays in the list.
  const stop = () => {
    append({ role: 'assistant', parts: streaming.parts });
    setSending(false);
  };

  return (
    <>
      <div style={FRAME}>
        <HalvetBot
          {...uploads.props}
          messages={messages}
          streaming={isSending ? streaming : undefined}
          isSending={isSending}
          canSendWhileStreaming
          draft={draft}
          references={references}
          sessions={sessions}
          quickInputs={[
            {
              id: 'wiki',
              label: say('整理 Wiki', 'Build a wiki'),
              icon: <UiIcon name="book" />,
              prompt: 'Build a wiki.',
            },
            {
              id: 'report',
              label: say('生成日报', 'Daily report'),
              icon: <UiIcon name="report" />,
              prompt: 'Write a report.',
            },
          ]}
          onDraftChange={setDraft}
          onOpenUri={setOpenedUri}
          onSend={send}
          onCancel={stop}
        />
      </div>
      <output>{openedUri}</output>
    </>
  );
}

/**
 * The host calls the hook for references itself, so the provider has to wrap it from outside.
 */
function Example({ history }: { history(): HalvetBotMessage[] }) {
  return (
    <SampleServerProvider>
      <SampleHost history={history} />
    </SampleServerProvider>
  );
}

export default {
  title: 'Bot panel',
  examples: {
    Home: () => <Example history={() => []} />,
    Answer: () => <Example history={() => SAMPLE_CONVERSATION} />,
    'Long conversation': () => <Example history={() => longConversation(1000)} />,
  },
} satisfies Family;
