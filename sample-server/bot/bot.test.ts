/*
 * Starts the sample server and talks to its bot over HTTP as a client would. `chat` splits the
 * streamed reply into events and waits for a hook after each one, so a test can add to a reply or
 * interrupt it midway. The tests share one server, and those that use `chat` also share the
 * session `s1`. The last test sends its own request in `s2`, because it has to break it off.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleServer, startSampleServer } from '../start';
import { TEST_KEY, TestClient } from '../testing/test-client';

interface BotEvent {
  event: string;
  data: unknown;
}

let server: SampleServer;
let client: TestClient;
beforeAll(async () => {
  server = await startSampleServer({ apiKey: TEST_KEY, taskStageMs: 0, botWordMs: 2 });
  client = new TestClient(server);
});
afterAll(() => server.close());

/** Talks to the bot; `during` sees each event as it comes. */
async function chat(message: string, during: (event: BotEvent) => unknown = () => {}): Promise<BotEvent[]> {
  const body = { session_id: 's1', message, images: [], stream: true };
  const response = await client.send('POST', '/bot/v1/chat/stream', body);
  expect(response.headers.get('content-type')).toBe('text/event-stream');
  const events: BotEvent[] = [];
  let rest = '';
  for await (const piece of response.body!) {
    // A piece can end in the middle of a frame. If one ends with `data: {"a"`, that text waits in
    // `rest` until the next piece brings `:1}` and the blank line. After a complete frame, `rest`
    // is empty.
    const frames = (rest + Buffer.from(piece).toString()).split('\n\n');
    rest = frames.pop()!;
    // The end marker isn't JSON and would make the parser throw.
    for (const frame of frames.filter((each) => each !== 'data: [DONE]')) {
      const event = JSON.parse(frame.replace('data: ', ''));
      events.push(event);
      // No later event is handled before the hook's own request has been answered.
      await during(event);
    }
  }
  return events;
}

const textOf = (events: BotEvent[]) => (events.at(-1)!.data as { content: string }).content;

test('An answer comes with a tool call, links, a table, code and a diagram', async () => {
  const events = await chat('When does the settlement start?');
  const kinds = events.map(({ event }) => event);
  expect(kinds.slice(0, 2)).toEqual(['iteration', 'reasoning_delta']);
  // Demands that the result directly follows the call. If both were missing, -1 would be compared
  // with 0, so the test would fail then too.
  expect(kinds.indexOf('tool_result')).toBe(kinds.indexOf('tool_call') + 1);
  // `[\s\S]*` also spans line breaks, so the link, table, code and diagram may be far apart but
  // must come in this order.
  expect(textOf(events)).toMatch(/\]\(<halvet:\/\/[\s\S]*\| ---[\s\S]*```bash[\s\S]*```mermaid/);
});

test('What is added to a running reply is answered in its next step', async () => {
  let steered = false;
  const events = await chat('When does the settlement start?', async ({ event }) => {
    if (steered || event !== 'tool_call') return;
    // Only the first tool call sends the message, even if the reply contains more of them.
    steered = true;
    const sent = await client.result('POST', '/bot/v1/sessions/s1/steer', {
      message: 'Remember that I asked.',
    });
    expect(sent).toEqual({ accepted: true });
  });
  expect(textOf(events)).toBe('I will remember that.');
});

test('An interrupted reply ends at once, and says so', async () => {
  const events = await chat('When does the settlement start?', ({ event }) =>
    event === 'tool_call' ? client.result('POST', '/bot/v1/sessions/s1/interrupt') : undefined,
  );
  // The interruption must be the last event, so nothing of the reply may follow it.
  expect(events.at(-1)!.event).toBe('interrupt');
});

test('The answers to the question cards become a compile task that runs', async () => {
  const asked = await chat('把时刻表整理成 wiki');
  const { cards } = asked.find(({ event }) => event === 'tool_result')!.data as {
    cards: { card_type: string; title: string; payload: { suggested_value?: string } }[];
  };
  const values: Record<string, unknown> = {
    compile_source: ['halvet://resources/timetable'],
    compile_schedule: { frequency: 'weekly', time: '07:05', weekday: 'sunday', timezone: 'Asia/Shanghai' },
  };
  // A card gets the test's value for its type, else the value that the card itself suggests, and
  // an empty text if it suggests none.
  const answers = cards.map(({ card_type, title, payload }) => ({
    card_type,
    title,
    value: values[card_type] ?? payload.suggested_value ?? '',
  }));
  const response = { type: 'request_user_input_response', schema_version: '1.0', tool_call_id: 't', answers };
  // The answers are sent as the text of an ordinary chat message, encoded as JSON.
  await chat(JSON.stringify(response));
  // The time `07:05` is stored as hour 7 and minute 5, and `sunday` as weekday 7.
  expect(await client.result('GET', '/api/v1/compile/config?compile_name=team_wiki')).toMatchObject({
    from: ['halvet://resources/timetable'],
    update_schedule: { frequency: 'weekly', hour: 7, minute: 5, weekday: 7 },
    task_first_create_time: expect.any(Number),
  });
});

test('The record shows that a caller left in the middle of a reply', async () => {
  const left = new AbortController();
  const address = `${server.services.api}/bot/v1/chat/stream`;
  const body = JSON.stringify({ session_id: 's2', message: 'When does the settlement start?' });
  const headers = { authorization: `Bearer ${TEST_KEY}` };
  // Calls `fetch` directly because `chat` reads to the end and takes no abort signal.
  const response = await fetch(address, { method: 'POST', headers, body, signal: left.signal });
  // Waits for the first piece, so that the reply has surely begun when the caller leaves.
  await response.body!.getReader().read();
  left.abort();
  const latest = async () => {
    const recorded = await fetch(`${server.control}/requests?path=/bot/v1/chat`);
    return ((await recorded.json()) as object[]).at(-1);
  };
  // The server learns of the abort with a delay, so the newest record is fetched repeatedly until
  // it shows the broken end.
  await expect.poll(latest).toMatchObject({ method: 'POST', body, end: 'broken off' });
});
