import { cleanup, renderHook, waitFor } from '@testing-library/react';
import type { CompileRunRecord } from '@workspace-ui/server/compile-records';
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { CompilationSourceContext } from '../frame/compilation-source-context';
import type { CompilationSource } from '../model/compile-data-source';
import { applicationWrapper } from '../testing/application-wrapper';
import { compileConfig, compileRun } from '../testing/compile-fixtures';
import { useTargetBusy } from './use-target-busy';

afterEach(cleanup);

/** Renders the hook over an idle target. A user in `running` has an active run on it. */
async function renderIdleTarget(otherOwner?: string) {
  const config = compileConfig();
  const running = new Set<string | undefined>();
  const source: CompilationSource = {
    listConfigs: async () => ({ items: [config] }),
    readConfig: async (_name, _cursor, _signal, owner) => ({
      config,
      runs: running.has(owner) ? [compileRun({ status: 'running' })] : [],
    }),
    readRun: vi.fn(),
  };
  const Application = applicationWrapper();
  const wrapper = ({ children }: { children: ReactNode }) => (
    <Application>
      <CompilationSourceContext value={{ source, scopeKey: [] }}>{children}</CompilationSourceContext>
    </Application>
  );
  const { result, rerender } = renderHook(
    (runs: CompileRunRecord[]) =>
      useTargetBusy({ scope: { userId: 'ann' }, toUri: config.toUri, otherOwner, runs }),
    { wrapper, initialProps: [] as CompileRunRecord[] },
  );
  expect(result.current.isBusy).toBe('unknown');
  await waitFor(() => expect(result.current.isBusy).toBe(false));
  return { result, running, listRuns: rerender };
}

test('a run that appears in the history after the check makes the target busy', async () => {
  const { result, listRuns } = await renderIdleTarget();
  listRuns([compileRun({ status: 'running' })]);
  expect(result.current.isBusy).toBe(true);
});

test.each([
  ['the current user', undefined],
  ['that user', 'bob'],
])("with another user's run open, the recheck finds a new run of %s", async (_, user) => {
  const { result, running } = await renderIdleTarget('bob');
  expect(await result.current.recheck?.()).toBe(false);
  running.add(user);
  expect(await result.current.recheck?.()).toBe(true);
});
