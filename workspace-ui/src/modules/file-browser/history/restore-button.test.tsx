import { fireEvent, screen } from '@testing-library/react';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { useEffect } from 'react';
import { expect, test, vi } from 'vitest';
import { fileBrowserWorkflowTexts } from '../texts/workflow-texts';
import { RestoreButton } from './restore-button';
import { useFileHistory } from './use-file-history';

const URI = 'halvet://resources/wiki/a.md';

function RestoreOldest({ onUpdated }: { onUpdated(): void }) {
  const history = useFileHistory({ uri: URI, versioned: true, showContent: true, startsComparing: false });
  // biome-ignore lint/correctness/useExhaustiveDependencies: chosen once
  useEffect(() => history.select('c1'), []);
  const text = { ...fileBrowserWorkflowTexts(), loading: '', retry: '' };
  return <RestoreButton history={history} text={text} uri={URI} onUpdated={onUpdated} />;
}

async function pressWhenReady(name: string) {
  const button = await screen.findByRole('button', { name });
  await expect.poll(() => button.matches(':disabled, [aria-busy]')).toBe(false);
  fireEvent.click(button);
}

test.each([
  ['meets another save', () => refusal(409, 'CONFLICT')],
  ['loses its response', () => refusal(502, 'BAD_GATEWAY')],
])('a restore that %s fails, and the next attempt knows the latest version', async (_, fail) => {
  const commits = ['c2', 'c1'];
  const { fetch, requests } = scriptedClient(({ path }) => {
    if (path === '/snapshot/versions') return { versions: commits.map((oid) => ({ oid })) };
    if (path === '/snapshot/show') return new Response('text');
    if (commits.includes('c3')) return { result: 'restored', snapshot_id: 'c4' };
    commits.unshift('c3');
    return fail();
  });
  const onUpdated = vi.fn();
  renderInProvider(<RestoreOldest onUpdated={onUpdated} />, { fetch });
  await pressWhenReady('回滚至此版本');
  await pressWhenReady('确定回滚');
  await screen.findByText('确定回滚失败');
  expect(onUpdated).not.toHaveBeenCalled();

  await pressWhenReady('确定回滚');
  await expect.poll(() => onUpdated.mock.calls.length).toBe(1);
  expect(requests.filter(({ path }) => path === '/snapshot/restore').map(({ body }) => body)).toEqual([
    { path: URI, restore_commit_id: 'c1', current_commit_id: 'c2' },
    { path: URI, restore_commit_id: 'c1', current_commit_id: 'c3' },
  ]);
});
