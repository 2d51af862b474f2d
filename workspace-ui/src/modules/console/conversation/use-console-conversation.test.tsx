import { act, renderHook, waitFor } from '@testing-library/react';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { providerWrapper } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
import type { BotStreamEvent, HalvetBotService } from '../options/bot-service';
import type { ChatOptions, HostConversation } from '../options/chat-options';
import { describeMessage } from './testing/scripted-bot';
import { useConsoleConversation } from './use-console-conversation';

const message = (role: HalvetBotMessage['role'], text: string): HalvetBotMessage => ({
  id: text,
  role,
  parts: [{ type: 'text', text }],
});

function hostService(last: BotStreamEvent = { type: 'complete', text: 'A' }) {
  return {
    stream: vi.fn<HalvetBotService['stream']>(async function* () {
      yield last;
    }),
    createSession: async () => ({ id: 'new', title: 'new' }),
    listSessions: vi.fn(async () => [{ id: 'a', title: 'Old name' }]),
    removeSession: async () => {},
    loadMessages: async (id: string) => [message('user', `in ${id}`)],
    saveMessage: vi.fn(async () => {}),
  } satisfies HalvetBotService;
}

function converse(options: ChatOptions, conversation: HostConversation = {}) {
  const { result, rerender } = renderHook(
    (host: HostConversation) => useConsoleConversation({ conversation: host }, { ...options, enabled: true }),
    {
      wrapper: providerWrapper({ fetch: async () => Response.json({ result: [] }) }),
      initialProps: conversation,
    },
  );
  return {
    result,
    rerender,
    shown: () => result.current.panel.messages.map(describeMessage),
    send: (text: string) => act(async () => result.current.panel.onSend?.({ text, attachments: [] })),
  };
}

test("The conversation follows a host's session, and tells the host once of one that it created", async () => {
  const service = hostService();
  const sessions = { items: [], onSelect: vi.fn(), onNew: vi.fn() };
  const { result, rerender, shown, send } = converse(
    { service },
    { sessions: { ...sessions, currentId: 'a' } },
  );
  await waitFor(() => expect(shown()).toEqual(['user: in a']));

  act(() => result.current.panel.onDraftChange?.('better asked anew'));
  rerender({ sessions });
  expect([shown(), result.current.panel.draft]).toEqual([[], 'better asked anew']);

  await send('Q');
  rerender({ sessions: { ...sessions, currentId: 'new' } });
  expect(shown()).toEqual(['user: Q', 'assistant: A']);
  expect(sessions.onSelect.mock.calls).toEqual([['new']]);
  expect(service.listSessions).not.toHaveBeenCalled();
});

test('Sessions can be renamed if the service can', async () => {
  const renameSession = vi.fn(async () => {});
  const { result } = converse({ service: { ...hostService(), renameSession } });
  await waitFor(() => expect(result.current.sessions?.onRename).toBeDefined());
  await act(async () => result.current.sessions?.onRename?.('a', 'New name'));
  expect(result.current.sessions?.items).toMatchObject([{ title: 'New name' }]);
});

test('A watched history shows each of its patches', async () => {
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const service: HalvetBotService = {
    ...hostService(),
    async *watchMessages() {
      yield { messages: [message('user', 'Q')], status: 'streaming', streaming: { parts: [] } };
      await arrival;
      yield {
        messages: [message('user', 'Q'), message('assistant', 'A')],
        status: 'idle',
        streaming: undefined,
      };
    },
  };
  const { result, shown } = converse({ service, sessionId: 'a' });
  await waitFor(() => expect(result.current.panel.streaming).toBeDefined());
  await act(async () => arrive());
  expect([shown(), result.current.panel.isSending]).toEqual([['user: Q', 'assistant: A'], false]);
});

test('A recovered history replaces the turn, and is not saved again', async () => {
  const messages = [message('user', 'Q'), message('assistant', 'Recovered')];
  const service = hostService({ type: 'recovered-history', messages, outcome: 'completed' });
  const { shown, send } = converse({ service });
  await send('Q');
  expect(shown()).toEqual(['user: Q', 'assistant: Recovered']);
  expect(service.saveMessage).not.toHaveBeenCalled();
});

test.each([
  ['NETWORK_ERROR', true],
  ['BOT_DELIVERY_UNKNOWN', false],
])('After a failure with %s, the next message carries the first: %s', async (code, isCarried) => {
  const service = hostService();
  service.stream.mockImplementationOnce(() => {
    throw Object.assign(new Error('Lost'), { code });
  });
  const { send } = converse({ service });
  await send('first');
  await send('second');
  expect(service.stream.mock.lastCall?.[0].text.includes('first')).toBe(isCarried);
});

test('A first question stays in the input until its session exists, and what is typed behind it stays', async () => {
  let create = () => {};
  const creation = new Promise<void>((resolve) => {
    create = resolve;
  });
  const service = {
    ...hostService(),
    createSession: () => creation.then(() => ({ id: 'new', title: 'new' })),
  };
  const { result, send } = converse({ service });
  const type = (text: string) => act(() => result.current.panel.onDraftChange?.(text));
  type('Why?');
  const sent = send('Why?');
  expect(result.current.panel.draft).toBe('Why?');
  type('Why? And how?');
  create();
  await sent;
  await waitFor(() => expect(result.current.panel.draft).toBe('And how?'));
});

test('An attachment that the built-in service cannot send stops the message and keeps the draft', async () => {
  const attachments = [{ key: '1', name: 'a.pdf', mimeType: 'application/pdf' }];
  const { result, shown } = converse({}, { attachments });
  act(() => result.current.panel.onDraftChange?.('Read it'));
  await act(async () => result.current.panel.onSend?.({ text: 'Read it', attachments }));
  expect([shown(), result.current.panel.draft]).toEqual([[], 'Read it']);
});
