import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import type { ContentViewerProps } from '../../viewer-props';
import type { PreparedWord } from './prepare-word';
import { wordLimits } from './word-limits';
import { createWordViewerComponent } from './word-viewer';

const { renders, renderReading } = vi.hoisted(() => ({
  renders: [] as ((text: string) => void)[],
  renderReading: vi.fn(),
}));

vi.mock('./render-reading', () => ({ renderReading }));
vi.mock('docx-preview', () => ({
  parseAsync: async () => ({}),
  renderDocument: () =>
    new Promise<Node[]>((resolve) => {
      renders.push((text) => {
        const wrapper = Object.assign(document.createElement('div'), { className: 'docx-wrapper' });
        wrapper.innerHTML = `<section class="docx">${text}</section>`;
        resolve([wrapper]);
      });
    }),
}));

afterEach(() => {
  cleanup();
  vi.useRealTimers();
  renders.length = 0;
});

const Viewer = createWordViewerComponent({});

function open() {
  const props = {
    prepared: { blob: new Blob(), sourceText: 'Plain text' },
    annotations: [],
    onViewerStateChange: vi.fn(),
    registerHandle: vi.fn(),
    fallbackToDownload: vi.fn(),
  } as unknown as ContentViewerProps<PreparedWord>;
  const { container, rerender } = render(<Viewer {...props} viewMode="layout" />);
  return {
    props,
    choose: (viewMode: string) => rerender(<Viewer {...props} viewMode={viewMode} />),
    shownText: () =>
      [...container.querySelectorAll('div')].map((host) => host.shadowRoot?.textContent).join(''),
  };
}

test('a layout that times out falls back, and its late result never shows', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const root = Object.assign(document.createElement('article'), { textContent: 'Plain text' });
  renderReading.mockResolvedValue({ root, sheets: [] });
  const { props, choose, shownText } = open();
  await vi.waitUntil(() => renders.length === 1, 10_000);
  await act(() => vi.advanceTimersByTimeAsync(wordLimits.renderTimeoutMs));
  expect(screen.getByRole('status').textContent).toBe('版式预览异常（版式渲染超时），已自动切换到阅读模式');
  expect(props.onViewerStateChange).toHaveBeenCalledWith({ viewMode: 'reading' });
  expect(shownText()).toBe('Plain text');

  choose('reading');
  choose('layout');
  await vi.waitUntil(() => renders.length === 2, 10_000);
  for (const [index, text] of [
    [1, 'The second attempt'],
    [0, 'The attempt that timed out'],
  ] as const) {
    renders[index]!(text);
    await act(() => vi.advanceTimersByTimeAsync(1));
  }
  expect(shownText()).toBe('The second attempt');
  expect(screen.queryByRole('status')).toBeNull();
});

test('a document that neither mode can show is offered as a download', async () => {
  renderReading.mockRejectedValue(new Error('no content'));
  const { props } = open();
  await vi.waitUntil(() => renders.length === 1, 10_000);
  renders[0]!('');
  await waitFor(() => expect(props.fallbackToDownload).toHaveBeenCalledWith('corrupt-or-unsupported-docx'));
});
