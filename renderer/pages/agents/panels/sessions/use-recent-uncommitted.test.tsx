import { fakeBridge } from '@renderer/testing/fake-bridge';
import type { BatchSnapshot } from '@shared/batch';
import type { RecentUncommittedSessions } from '@shared/sessions';
import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { type RecentUncommittedQuery, useRecentUncommitted } from './use-recent-uncommitted';

afterEach(() => delete window.desktop);

const ROUTE = 'activity.recent-uncommitted';
const question: RecentUncommittedQuery = {
  agentId: 'codex',
  place: { machineId: 'local', workspaceLabel: 'Ours' },
  sessions: [],
  sessionBatch: null,
};

/** Each request stays pending until the test resolves it. */
function ask() {
  const answers: ((ids: string[]) => Promise<void>)[] = [];
  const { desktop } = fakeBridge({
    get [ROUTE]() {
      return new Promise<RecentUncommittedSessions>((resolve) => {
        answers.push((ids) => act(async () => resolve({ ids, total: ids.length })));
      });
    },
  });
  window.desktop = desktop;
  return { answers, ...renderHook(useRecentUncommitted, { initialProps: question }) };
}

test('only the last question counts, and the list stays until its successor is there', async () => {
  const { answers, result, rerender } = ask();
  await answers[0]!(['a']);
  rerender({ ...question, sessions: [] });
  rerender({ ...question, sessions: [] });
  expect(result.current).toEqual(['a']);
  await answers[2]!(['b']);
  await answers[1]!(['late']);
  expect(result.current).toEqual(['b']);
});

test('another agent, machine or server begins without a list', async () => {
  const { answers, result, rerender } = ask();
  await answers[0]!(['a']);
  rerender({ ...question, agentId: 'cursor' });
  expect(result.current).toBeNull();
  rerender({ ...question, place: { machineId: 'build', workspaceLabel: 'Ours' } });
  await answers[1]!(['of the other agent']);
  expect(result.current).toBeNull();
});

test('the list is refetched when a batch ends, not while it runs', async () => {
  const { answers, rerender } = ask();
  await answers[0]!(['a']);
  for (const status of ['running', 'running', 'running'] as const) {
    rerender({ ...question, sessions: [], sessionBatch: { status } as BatchSnapshot });
  }
  expect(answers).toHaveLength(1);
  rerender({ ...question, sessions: [], sessionBatch: { status: 'completed' } as BatchSnapshot });
  expect(answers).toHaveLength(2);
});
