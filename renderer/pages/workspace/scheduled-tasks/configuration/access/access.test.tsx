import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { CompileQueryKeys } from '../../queries/query-keys';
import { compileConfig } from '../../testing/compile-fixtures';
import { fakeCompilation, SCOPE } from '../testing/fake-compilation';
import { useCompileConfigApi } from './use-compile-config-api';
import { useCompileConfigSave } from './use-compile-config-save';

const LOADED = compileConfig();
const CHANGED = { ...LOADED, instruction: 'Short' };

async function loadModel({ compileName = 'handbook', canMutate = true } = {}) {
  const fake = fakeCompilation();
  const { result } = renderHook(() => useCompileConfigSave({ scope: SCOPE, compileName, canMutate }), {
    wrapper: fake.wrapper,
  });
  await waitFor(() => expect(result.current.isLoading).toBe(false));
  return { ...fake, model: result };
}

test('one save runs at a time, and one that changes nothing sends nothing', async () => {
  const { model, update } = await loadModel();
  const { save } = model.current;
  await act(() => save(LOADED, LOADED));
  await act(async () => {
    const first = save(LOADED, CHANGED);
    await expect(save(LOADED, CHANGED)).rejects.toThrow('配置正在保存，请稍候');
    await first;
  });
  expect(update).toHaveBeenCalledOnce();
  await waitFor(() => expect(model.current.config?.instruction).toBe('Short'));
});

test('the list of tasks, which shows their schedules, is read again after a save', async () => {
  const { model, queries } = await loadModel();
  const queryKey = CompileQueryKeys.configs(SCOPE);
  queries.setQueryData(queryKey, { pages: [], pageParams: [] });
  await act(() => model.current.save(LOADED, { ...LOADED, autoUpdate: false }));
  expect(queries.getQueryState(queryKey)?.isInvalidated).toBe(true);
});

test("a save keeps another client's changes, and is refused when both changed the same field", async () => {
  const { model, server, update } = await loadModel();
  server.config = compileConfig({ sources: ['halvet://theirs'] });
  await act(() => model.current.save(LOADED, CHANGED));
  expect(server.config).toMatchObject({ sources: ['halvet://theirs'], instruction: 'Short' });

  update.mockClear();
  server.config = compileConfig({ instruction: 'Theirs' });
  await act(() => expect(model.current.save(LOADED, CHANGED)).rejects.toThrow('配置或当前作用域已变化'));
  expect(update).not.toHaveBeenCalled();
  await waitFor(() => expect(model.current.config?.instruction).toBe('Theirs'));
});

test('after a lost answer, what arrived is shown, and the next save goes on from it', async () => {
  const { model, server, update } = await loadModel();
  update.mockImplementationOnce(async () => {
    server.config = compileConfig({ instruction: 'Short' });
    throw new Error('Connection lost');
  });
  await act(() => expect(model.current.save(LOADED, CHANGED)).rejects.toThrow('Connection lost'));
  await waitFor(() => expect(model.current.config?.instruction).toBe('Short'));
  await act(() => model.current.save(LOADED, { ...LOADED, instruction: 'Short, please' }));
  expect(server.config.instruction).toBe('Short, please');
});

test('nothing is written when the stored configuration cannot be read', async () => {
  const { model, readConfiguration, update } = await loadModel();
  readConfiguration.mockRejectedValueOnce(new Error('Offline'));
  await act(() => expect(model.current.save(LOADED, CHANGED)).rejects.toThrow('Offline'));
  expect(update).not.toHaveBeenCalled();
});

test('neither a read-only task nor the configuration of another task can be saved', async () => {
  const readOnly = await loadModel({ canMutate: false });
  await expect(readOnly.model.current.save(LOADED, CHANGED)).rejects.toThrow('当前无法修改编译配置');
  const { model } = await loadModel({ compileName: 'other' });
  expect(model.current).toMatchObject({
    config: undefined,
    isDisabled: true,
    error: { name: 'CompileResponseError' },
  });
});

test('a batch reads four tasks at a time, and goes on after a failure', async () => {
  let running = 0;
  let most = 0;
  async function readRuntime(taskId: string) {
    most = Math.max(most, ++running);
    await Promise.resolve();
    running--;
    if (taskId === '3') throw 'no error object';
    return {
      taskId,
      taskType: 'compile',
      status: 'running',
      stage: null,
      error: null,
      result: null,
      meta: null,
    };
  }
  const { result } = renderHook(useCompileConfigApi, {
    wrapper: fakeCompilation({}, { readRuntime }).wrapper,
  });
  const entries = await result.current.batchGetCompileTasks(SCOPE, [...'0123456789'], new AbortController());
  expect([most, entries.length]).toEqual([4, 10]);
  expect(entries.filter(({ task }) => !task)).toEqual([{ taskId: '3', error: 'Task read failed' }]);
});
