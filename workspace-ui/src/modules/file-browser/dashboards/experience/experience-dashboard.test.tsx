// Loaded up front, so that no test waits for the markdown renderer to compile.
import '@workspace-ui/components/experience-dashboard/trajectory-detail';
import { fireEvent, screen } from '@testing-library/react';
import {
  formatRelativeTime,
  outcomeBars,
} from '@workspace-ui/components/experience-dashboard/experience-format';
import { paginationItems } from '@workspace-ui/components/pagination/pagination-items';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import ExperienceDashboardContainer from './experience-dashboard-container';

const DIRECTORY = 'halvet://user/u/memories/experiences';

test('a failed section and a failed further page leave the rest, and can be retried', async () => {
  let isSecondPageReady = false;
  const { fetch, requests } = scriptedClient(({ path, query }) => {
    if (path.endsWith('/outcomes')) return { outcome_distribution: [{ outcome: 'success', count: -1 }] };
    if (query.offset === '20' && !isSecondPageReady) return refusal(500, 'INTERNAL');
    return {
      items: [{ uri: `halvet://t/run%20${query.offset}`, name: '' }],
      total: 21,
      has_more: query.offset === '0',
    };
  });
  renderInProvider(<ExperienceDashboardContainer uri={`${DIRECTORY}/a.md`} />, { fetch });
  fireEvent.click(await screen.findByRole('button', { name: '向下滚动加载更多' }));
  await expect.poll(() => screen.getAllByText('数据加载失败').length).toBe(2);

  isSecondPageReady = true;
  fireEvent.click(screen.getAllByRole('button', { name: '重试' })[1]!);
  await screen.findByText('run 20', { selector: 'strong' });
  screen.getByText('run 0', { selector: 'strong' });
  expect(requests.map(({ query }) => query.offset).filter(Boolean)).toEqual(['0', '20', '20']);
  expect(screen.queryByRole('tab', { name: '测试' })).toBeNull();
});

test('a trajectory is listed once for each time it used the experience', async () => {
  const use = (day: number) => ({ uri: 'halvet://t/run', name: `day ${day}`, created_at: `2026-01-0${day}` });
  const { fetch } = scriptedClient(({ path }) =>
    path.endsWith('/trajectories') ? { items: [use(3), use(2), use(2)], total: 2 } : {},
  );
  renderInProvider(<ExperienceDashboardContainer uri={`${DIRECTORY}/a.md`} />, { fetch });
  await screen.findByText('day 3');
  expect(screen.getAllByText(/^day/).map(({ textContent }) => textContent)).toEqual(['day 3', 'day 2']);
});

test.each([
  ['two hours ago', '10:00', '2 hours ago'],
  ["just now, by a server's clock that is ahead", '13:00', '0 minutes ago'],
])('an update %s', (_, time, text) => {
  const now = Date.parse('2025-03-04T12:00Z');
  expect(formatRelativeTime(`2025-03-04T${time}Z`, 'en-US', now)).toBe(text);
});

test('a directory offers the next page as long as the server has more', async () => {
  const { fetch } = scriptedClient(({ query }) =>
    Response.json({
      result: [{ uri: `${DIRECTORY}/from-${query.offset}.md` }],
      has_more: query.offset === '0',
    }),
  );
  renderInProvider(<ExperienceDashboardContainer uri={DIRECTORY} />, { fetch });
  fireEvent.click(await screen.findByRole('button', { name: '下一页' }));
  await screen.findByRole('button', { name: 'from-20.md' });
  screen.getByText('#21');
  expect(screen.getByRole('button', { name: '下一页' }).getAttribute('aria-disabled')).toBe('true');
});

test("a trajectory's details show its document and messages without their HTML and pictures", async () => {
  const uri = 'halvet://user/u/memories/trajectories/run.md';
  const { fetch } = scriptedClient(() => '# Steps\n\n<div>markup</div>\n\n![](https://example.com/a.png)');
  const dataSource = {
    sources: async () => [{ uri, name: 'Run' }],
    trajectoryMessages: async () => ({ items: [{ role: ' Agent', content: 'Done <kbd>now</kbd>' }] }),
  };
  renderInProvider(<ExperienceDashboardContainer uri={`${DIRECTORY}/a.md`} dataSource={dataSource} />, {
    fetch,
  });
  fireEvent.click(screen.getByRole('tab', { name: '来源追溯' }));
  fireEvent.click(await screen.findByRole('button', { name: '轨迹详情' }));
  await screen.findByRole('heading', { name: 'Steps' });
  const dialog = screen.getByRole('dialog');
  expect(dialog.textContent).toContain('助手Done now');
  expect(dialog.textContent).not.toContain('markup');
  expect(dialog.querySelector('img')).toBeNull();
});

test('a small share of the outcomes stays visible', () => {
  const bars = outcomeBars([
    { outcome: 'unknown', count: 99 },
    { outcome: 'success', count: 1 },
  ]);
  expect(bars.map(({ percent }) => percent)).toEqual([2, 0, 0, 0, 99]);
});

test.each([
  [3, '1 2 3 4 5 … 20'],
  [10, '1 … 8 9 10 11 12 … 20'],
  [18, '1 … 16 17 18 19 20'],
])('the pages shown around page %i of 20', (current, expected) => {
  expect(
    paginationItems(current, 20)
      .join(' ')
      .replace(/\w+-gap/g, '…'),
  ).toBe(expected);
});
