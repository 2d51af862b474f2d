/*
 * Renders the whole console, sends a drafted question with the Enter key and checks what the host
 * is told. Most tests go through `reportsOf`, which plays a fixed list of stream events and
 * collects analytics and telemetry until the reply has ended. The first test instead lets the host
 * handle the message itself.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react';
import type { AnalyticsEvent } from '@workspace-ui/analytics/analytics-emitter';
import type { TelemetryEvent } from '@workspace-ui/monitoring/telemetry';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
// Loaded here, so that the time it takes doesn't count against the first test.
import '@workspace-ui/components/halvet-bot/composer/composer-view';
import '@workspace-ui/components/halvet-bot/list/message-list-view';
import './conversation-view';
import { Console } from '../console';
import type { BotStreamEvent, HalvetBotService } from '../options/bot-service';

const WAIT = { timeout: 20_000 };
const TEXT: BotStreamEvent = { type: 'text', text: 'A', delta: true };

/**
 * The text box may appear late because the view loads on demand, so the key press waits for it.
 */
const pressEnter = async () =>
  fireEvent.keyDown(await screen.findByRole('textbox', {}, WAIT), { key: 'Enter' });

/** Sends a question to a bot that answers with `events`, and returns what the host is told. */
async function reportsOf(...events: BotStreamEvent[]) {
  const service: HalvetBotService = {
    async *stream() {
      yield* events;
    },
    createSession: async () => ({ id: 's', title: 's' }),
    listSessions: async () => [],
    removeSession: async () => {},
    loadMessages: async () => [],
  };
  const analytics: AnalyticsEvent[] = [];
  const telemetry: TelemetryEvent[] = [];
  // Every task lookup fails, which the last test needs in order to see a polling failure.
  const taskService = { getTask: () => Promise.reject(new Error('Offline')) };
  renderInProvider(
    <Console chatOptions={{ service }} conversation={{ draft: 'Q' }} taskService={taskService} />,
    {
      analytics: { onEvent: (event) => analytics.push(event) },
      monitoring: { onEvent: (event) => telemetry.push(event) },
    },
  );
  await pressEnter();
  // The outcome has to be the latest analytics event, so the reply is over before anything is
  // returned.
  await waitFor(() => expect(analytics.at(-1)?.name).toMatch(/reply_(success|cancel|fail)/), WAIT);
  // The analytics names are a copy made now, but the telemetry array is the live one and still
  // receives events after the return.
  return { analytics: analytics.map(({ name }) => name.replace('quorindale_halvet_bot_', '')), telemetry };
}

test('A host that runs the conversation gets the message, and the server is not asked', async () => {
  const fetch = vi.fn();
  const onSend = vi.fn();
  renderInProvider(<Console conversation={{ draft: 'Q', onSend }} />, { fetch });
  await pressEnter();
  await waitFor(() => expect(onSend).toHaveBeenCalledWith({ text: 'Q', attachments: [] }));
  expect(screen.queryByRole('button', { name: 'Wiki' })).toBeNull();
  expect(fetch).not.toHaveBeenCalled();
}, 60_000);

// The last row has no closing event: a stream that just ends counts as a failure. An interruption
// counts as a cancellation and adds no closing telemetry event.
test.each<[string, BotStreamEvent[], string, string[]]>([
  ['completes', [TEXT, { type: 'complete', text: 'A' }], 'reply_success', ['console_chat_reply_complete']],
  ['is interrupted', [TEXT, { type: 'interrupted' }], 'reply_cancel', []],
  ['breaks off', [TEXT], 'reply_fail', ['console_chat_reply_fail']],
])(
  'A reply that %s is reported so',
  async (_, events, outcome, ending) => {
    const { analytics, telemetry } = await reportsOf(...events);
    expect(analytics).toEqual(['send_click', 'message_submit', 'reply_start', outcome]);
    // Other telemetry is filtered out, so only the order of the chat's own events matters.
    const names = telemetry.map(({ name }) => name).filter((name) => name.startsWith('console_chat_'));
    expect(names).toEqual(['console_chat_first_content_ready', ...ending]);
  },
  60_000,
);

test("An event that cannot be applied is the renderer's failure, at its step", async () => {
  // The tool event lacks its part, and the cast gets it past the type checker so that it fails
  // while being applied.
  const { telemetry } = await reportsOf(TEXT, { type: 'tool' } as BotStreamEvent);
  const { params } = telemetry.find(({ name }) => name === 'console_chat_reply_fail')!;
  expect(params.errorKind).toBe('renderer');
  expect(JSON.stringify(params.traceSnapshot)).toMatch(/"stage":"normalize-response".*?"status":"failed"/);
}, 60_000);

test("The failure of a tool's task is traced to the reply that started it", async () => {
  // The tool call itself completes, but it names a task that is then polled separately.
  const tasks = [{ id: 't1', kind: 'resource' }] as const;
  const { telemetry } = await reportsOf(
    { type: 'tool', part: { type: 'tool', id: 'c', name: 'add', status: 'completed', tasks } },
    { type: 'complete', text: 'A' },
  );
  const failure = () => telemetry.find(({ name }) => name === 'task_poll_request_fail');
  // Polling may fail only after the reply has ended, so the event is looked up afresh on each try.
  await waitFor(() => expect(JSON.stringify(failure()?.params)).toContain('background-task-of'), WAIT);
}, 60_000);
