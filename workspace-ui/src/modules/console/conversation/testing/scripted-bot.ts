import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { onTestFinished, vi } from 'vitest';
import { type ChatStoreOptions, ConsoleChatStore } from '../engine/console-chat-store';
import type { BotStreamEvent, HalvetBotService } from '../service/bot-service';

/** Lets every promise run that waits for nothing else. */
export const settle = () => new Promise((resolve) => setTimeout(resolve));

export const describeMessage = ({ role, parts, interrupted }: HalvetBotMessage): string =>
  `${role}: ${parts.map((part) => ('text' in part ? part.text : part.type)).join('|')}${interrupted ? ' (cut)' : ''}`;

/** Returns a started store whose bot says only what the test emits. */
export function scriptedBot(options: ChatStoreOptions = {}) {
  const saved: HalvetBotMessage[] = [];
  let reply: ReadableStreamDefaultController<BotStreamEvent>;
  const service = {
    async *stream(_, signal) {
      const events = new ReadableStream<BotStreamEvent>({
        start(controller) {
          reply = controller;
          signal.addEventListener('abort', () => controller.error(signal.reason));
        },
      }).getReader();
      for (let next = await events.read(); !next.done; next = await events.read()) yield next.value;
    },
    createSession: vi.fn(async (_: AbortSignal) => ({ id: 's1', title: 's1' })),
    listSessions: async () => [],
    removeSession: async () => {},
    loadMessages: async () => saved.map((message) => ({ ...message, interrupted: undefined })),
    saveMessage: vi.fn(async (_: string, message: HalvetBotMessage) => {
      await settle();
      saved.push(message);
    }),
    steer: vi.fn(async () => ({ accepted: true })),
  } satisfies HalvetBotService;
  const store = new ConsoleChatStore(service, options);
  store.start();
  onTestFinished(() => store.stop({ scopeChanged: true }));

  const emit = async (...events: BotStreamEvent[]) => {
    await settle();
    for (const event of events) reply.enqueue(event);
    await settle();
  };
  return {
    store,
    service,
    emit,
    async exchange(question: string, answer: string) {
      await Promise.all([store.send(question), emit({ type: 'complete', text: answer })]);
    },
    saved: () => saved.map(describeMessage),
    shown: () => store.getSnapshot().messages.map(describeMessage),
  };
}
