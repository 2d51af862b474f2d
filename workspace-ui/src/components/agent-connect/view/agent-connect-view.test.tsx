/*
 * Tests the whole view through its rendered page, using the real parsed catalog in Chinese. The
 * helpers build a view, click by accessible name and count visible keys; clipboard writes are
 * replaced by spies where a test copies. The cases cover masking and revealing the key, copying,
 * links, tab memory, tags, addresses, analytics, icons and a failed catalog.
 */
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { AnalyticsProvider } from '@workspace-ui/analytics/analytics-context';
import { afterEach, expect, test, vi } from 'vitest';
import { PRODUCT, parsedCatalog } from '../testing/guide-fixtures';
import { AgentConnectView, type AgentConnectViewProps } from './agent-connect-view';

// Nothing has a layout here, so every element counts as seen.
vi.mock('@workspace-ui/analytics/first-visibility', () => ({
  // Reports visibility at once, so the events for shown elements arrive on rendering.
  observeFirstVisibility: (_: Element, onVisible: () => void) => onVisible(),
}));

/**
 * Chosen to be awkward: `<` has meaning in HTML, `$&` is a special pattern in a replacement
 * string, and 'secret' sits in the part that masking must remove.
 */
const KEY = '<b$&-secret-end';
const catalog = parsedCatalog('zh');

const view = (props: Partial<AgentConnectViewProps> = {}) => (
  <AgentConnectView product={PRODUCT} apiKey={KEY} state={{ status: 'ready', catalog }} {...props} />
);
/**
 * Puts the given Markdown into the first custom item, so a test can choose exactly what the guide
 * contains.
 */
const withGuide = (markdown: string) =>
  view({
    activeTabId: 'custom',
    state: { status: 'ready', catalog: { ...catalog, custom: [{ ...catalog.custom[0]!, markdown }] } },
  });
/**
 * A string name has to match in full, and the query throws when it finds no element or several.
 */
const click = (name: string, role = 'button') => fireEvent.click(screen.getByRole(role, { name }));
const pageText = () => document.body.textContent;
/**
 * Splitting gives one part more than there are keys, so two parts mean one visible key.
 */
const keysShown = () => pageText().split(KEY).length - 1;

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

test('the key is masked everywhere, copied whole, and revealed in one block at a time', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  render(
    withGuide(
      '<API_KEY> `<API_KEY>`\n\n<p><API_KEY></p>\n\n{{QUORINDALE_API_KEY_BLOCK}}\n\n```bash\nrun <API_KEY>\n```',
    ),
  );
  // Six parts mean five masked keys: in the text, the inline code, the HTML paragraph, the key
  // block and the bash block. The mask keeps the first three and the last three characters of the
  // key.
  expect(pageText().split('<b$******end')).toHaveLength(6);
  expect(document.body.innerHTML).not.toContain('secret');

  click('复制 bash');
  await waitFor(() => expect(write).toHaveBeenLastCalledWith(`run ${KEY}`));
  // The toggles are collected before the first click and pressed in page order, so the bash block
  // is the last one revealed and the only one that may still show its key.
  for (const toggle of screen.getAllByRole('button', { name: '显示 API Key' })) fireEvent.click(toggle);
  expect(keysShown()).toBe(1);
  expect(pageText()).toContain(`run ${KEY}`);
});

test('another connection starts with its key hidden', () => {
  const { rerender } = render(view());
  click('显示 API Key');
  expect(keysShown()).toBe(1);
  // Only the address changes. It is part of the React key in `AgentConnectDetail`, so the revealed
  // state is dropped.
  rerender(view({ baseUrl: 'https://other.test' }));
  expect(keysShown()).toBe(0);
});

test('a refused copy says so and is not reported to the host', async () => {
  const onCopy = vi.fn();
  // The first write fails and later ones succeed, which lets one test cover the failure and the
  // retry.
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('No')).mockResolvedValue();
  render(view({ onCopy }));
  click('一键复制完整指令');
  await screen.findByText('复制失败，请重试');
  click('一键复制完整指令');
  await screen.findByText('已复制');
  // Two clicks but one call: the host hears only of the successful copy, and receives the whole
  // key.
  expect(onCopy).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(`--api-key '${KEY}'`));
});

test('only absolute web and mail links remain links, and numbered steps keep their number', () => {
  render(
    withGuide(
      '[a](https://a.test) [b](javascript:alert(1)) [c](/settings) [d](mailto:d@a.test)\n\n5. {{QUORINDALE_API_KEY}}',
    ),
  );
  expect(screen.getAllByRole('link').map((link) => link.textContent)).toEqual(['a', 'd']);
  // The list begins at 5 in the Markdown, and this number has to survive sanitizing.
  expect(document.querySelector('ol')?.getAttribute('start')).toBe('5');
});

test('each tab remembers its item, but not the guide', () => {
  render(view());
  click('Marlbeck');
  click('MCP 接入');
  expect(pageText()).toContain('extensions_config.json');
  click('开发自己的 Agent', 'tab');
  // The query throws when nothing matches, so it is itself the assertion.
  screen.getByRole('region', { name: 'MCP 接入' });
  click('接入主流 Agent', 'tab');
  // Marlbeck is still selected, but its MCP guide is not: the MemoryManager guide is pressed
  // again.
  screen.getByRole('button', { name: 'MemoryManager 接入', pressed: true });
});

// Undefined keeps the item's own setting, which tags codex but not cursor. An explicit value
// overrides it for these two, while qoder stays untagged even with true.
test.each([
  ['codex', undefined, true],
  ['codex', false, false],
  ['cursor', undefined, false],
  ['cursor', true, true],
  ['qoder', true, false],
])('%s with showOverseasTag %s is tagged: %s', (selectedId, showOverseasTag, isTagged) => {
  render(view({ selectedId, showOverseasTag }));
  expect(screen.queryByText('境外') !== null).toBe(isTagged);
});

// An own address replaces the hosted one and is used without an added path. `isPrelaunch` wins
// over both.
test.each([
  [{}, 'https://hosted.test/quorindale'],
  [{ baseUrl: 'https://own.test' }, 'https://own.test'],
  [{ baseUrl: 'https://own.test', isPrelaunch: true }, 'https://prelaunch.test/quorindale'],
])('with %j the command names %s', (props, url) => {
  render(view(props));
  expect(pageText()).toContain(`--url '${url}'`);
});

test('views, choices and copies are reported to the analytics, without properties', async () => {
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('No')).mockResolvedValue();
  const onEvent = vi.fn();
  // Removes the recorded calls as it reads them, so each check sees only the events since the one
  // before.
  const takeEvents = () =>
    onEvent.mock.calls.splice(0).map(([{ name, params }]) => {
      expect(params).toEqual({});
      return name.replace('quorindale_agent_connect_', '');
    });
  render(<AnalyticsProvider analytics={{ onEvent }}>{view()}</AnalyticsProvider>);
  // Sorted, because the order in which the parts report that they are shown does not matter here.
  expect(takeEvents().sort()).toEqual(['code_block_copy_show', 'instructions_copy_show', 'show']);

  // This tab is already open, so the list below must contain no tab change.
  click('接入主流 Agent', 'tab');
  click('Codex');
  click('一键复制完整指令');
  // Clicked while the first copy is still pending, and expected to add no second click event.
  click('一键复制完整指令');
  await screen.findByText('复制失败，请重试');
  click('复制 bash');
  // The outcome is reported only after the write, so the test waits for the button to leave its
  // busy state before it reads the events.
  await screen.findByRole('button', { name: '复制 bash', busy: false });
  expect(takeEvents()).toEqual([
    'select',
    'instructions_copy_click',
    'instructions_copy_fail',
    'code_block_copy_click',
    'code_block_copy_success',
  ]);

  click('开发自己的 Agent', 'tab');
  expect(takeEvents()).toContain('tab_change');
});

test.each(['codex', 'zcode'])(
  'the icon of %s gives way to a generic one when its picture fails',
  (selectedId) => {
    render(view({ selectedId }));
    const item = document.querySelector('.kx-agent-connect__item[aria-pressed="true"]')!;
    // Fired by hand, so the test does not depend on loading a picture.
    fireEvent.error(item.querySelector('img')!);
    expect(item.firstElementChild?.localName).toBe('svg');
  },
);

test("the host's tab can be reached while the catalog has failed", () => {
  const onSelect = vi.fn();
  // `active` is not set, so the agent panel stays visible and shows the failure beside the host's
  // tab.
  render(view({ state: { status: 'failed' }, applicationTab: { content: 'Apps', onSelect } }));
  screen.getByText('Agent 接入指南加载失败。');
  click('接入应用', 'tab');
  expect(onSelect).toHaveBeenCalledOnce();
});
