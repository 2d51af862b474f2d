/*
 * Runs `ChatCommands` against a fake list whose `scrollToKey` settles at once, in a conversation
 * where only item 5 is loaded. Each test scrolls to the absent item 1, so the request goes to the
 * resolver. Where items arrive or the conversation changes, the test assigns `input` and then
 * calls `reconcile`, as the component does.
 */
import { expect, test, vi } from 'vitest';
import type { MessageListHandle } from '../message-list-props';
import type { ListKey } from '../scroll-types';
import { ChatCommands } from './chat-commands';
import type { MissingKeyResolver } from './chat-message-list-props';

function setUp(answer: MissingKeyResolver['resolve'], timeoutMs?: number) {
  const resolve = vi.fn(answer);
  const scrollToKey = vi.fn<MessageListHandle['scrollToKey']>(async () => ({ status: 'settled' }));
  const input = (keys: ListKey[], listKey = 'a') => ({
    listKey,
    active: true,
    keys: { keys, indexOf: (key?: ListKey) => keys.indexOf(key!), keyAt: (index: number) => keys[index]! },
    resolver: { resolve, timeoutMs },
  });
  const commands = new ChatCommands(() => ({ scrollToKey }) as unknown as MessageListHandle, input([5]));
  return { commands, input, resolve, scrollToKey };
}

test('a missing item is asked for once, and scrolled to when it has arrived', async () => {
  const { commands, input, resolve, scrollToKey } = setUp(() => true);
  // A missing `align` counts as 'auto', so both calls describe the same scroll and share one
  // pending request.
  const results = [commands.handle.scrollToKey(1), commands.handle.scrollToKey(1, { align: 'auto' })];
  commands.input = input([1, 5]);
  commands.reconcile();
  expect(await Promise.all(results)).toEqual([{ status: 'settled' }, { status: 'settled' }]);
  expect(resolve).toHaveBeenCalledOnce();
  expect(scrollToKey).toHaveBeenCalledOnce();
});

test.each<[string, MissingKeyResolver['resolve']]>([
  ['not-found', () => false],
  ['failed', () => Promise.reject('down')],
  ['timeout', () => true],
])('an item that never arrives ends with %s', async (status, answer) => {
  // The resolver of the timeout case says yes, but the keys stay [5], so the 5 ms run out.
  expect(await setUp(answer, 5).commands.handle.scrollToKey(1)).toMatchObject({ status });
});

test('another conversation cancels the wait, even if it has an item with that key', async () => {
  const { commands, input, resolve, scrollToKey } = setUp(() => true);
  const result = commands.handle.scrollToKey(1);
  // Item 1 is present here, so only the changed list key keeps the scroll from completing.
  commands.input = input([1], 'b');
  commands.reconcile();
  expect(await result).toEqual({ status: 'cancelled', reason: 'list-change' });
  expect(resolve.mock.lastCall?.[0].signal.reason).toBe('list-change');
  expect(scrollToKey).not.toHaveBeenCalled();
});
