import { setImmediate } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { DiagramRenderer } from './diagram-renderer';
import { diagramTitle } from './diagram-title';

/** The renders that have started, each with a function that lets it finish. */
const started = vi.hoisted(() => [] as { code: string; finish(): void }[]);

vi.mock('mermaid', () => ({
  default: {
    initialize() {},
    parse: async (code: string) => !code.endsWith('?'),
    render: (_id: string, code: string) =>
      new Promise((resolve) => started.push({ code, finish: () => resolve({ svg: code }) })),
  },
}));

function diagram() {
  const listener = { onReplace: vi.fn(), onError: vi.fn() };
  const renderer = new DiagramRenderer(listener);
  const config = {};
  return {
    ...listener,
    renderer,
    picture: () => renderer.state.getSnapshot().result?.svg,
    request: (code: string, streamStatus: 'loading' | 'done') =>
      renderer.request({ code, config, streamStatus, visible: true, throttleMs: 0 }),
  };
}

const nextRender = () => vi.waitUntil(() => started.shift(), { timeout: 10_000 });

test('the last valid picture stays while the source is unfinished, and only the final source can fail', async () => {
  const { request, picture, onError, onReplace } = diagram();
  request('a', 'loading');
  (await nextRender()).finish();
  request('a?', 'loading');
  await setImmediate();
  expect([picture(), onError.mock.calls]).toEqual(['a', []]);
  request('a?\n``', 'loading');
  request('a?', 'done');
  await vi.waitFor(() => expect(onError).toHaveBeenCalledOnce());
  expect(picture()).toBeUndefined();
  expect(onReplace).not.toHaveBeenCalled();
});

test('diagrams render one at a time; a replaced or removed one shows nothing', async () => {
  const [first, removed] = [diagram(), diagram()];
  first.request('old', 'done');
  const slow = await nextRender();
  removed.request('removed', 'done');
  first.request('new', 'done');
  removed.renderer.stop();
  await setImmediate();
  expect(started).toEqual([]);
  slow.finish();
  const next = await nextRender();
  expect([next.code, first.picture()]).toEqual(['new', undefined]);
  next.finish();
  await vi.waitFor(() => expect(first.picture()).toBe('new'));
});

test.each([
  ['---\ntitle: "Two ferries"\n---\nflowchart LR\nA --> B', 'Two ferries'],
  ['pie showData title Tickets\n"a": 1', 'Tickets'],
  ['gantt\n  title Crossings: winter', 'Crossings: winter'],
  ['gantt\n  title Visible\n  accTitle: Spoken', 'Spoken'],
  ['flowchart LR\n  title --> subtitle\n  title[A] --> b', undefined],
])('the title of %j is %j', (code, title) => expect(diagramTitle(code)).toBe(title));
