/*
 * Checks that locked entries offer or run no actions, and that a move reports a new order only
 * when it is allowed and changes something.
 */
import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { queueOperations } from './queue-operations';
import { SendMessageQueue } from './send-message-queue';

const items = [{ id: 'a', text: 'first' }, { id: 'b' }, { id: 'c', disabled: true }];

test('The entry being edited shows its state in place of its actions', () => {
  const onDelete = vi.fn();
  render(<SendMessageQueue items={items} editingId="a" onDelete={onDelete} />);
  expect(screen.getAllByRole('listitem').map((row) => row.textContent)).toEqual([
    'first编辑中…',
    '消息',
    '消息',
  ]);
  // "a" has no buttons while it is edited and the one of "c" is disabled, so only "b" gets
  // through.
  for (const button of screen.getAllByRole('button')) button.click();
  expect(onDelete.mock.calls).toEqual([[items[1], 1]]);
});

test.each([
  ['b', 0, 'bac'],
  ['b', 1, ''],
  ['b', 1.5, ''],
  ['b', -1, ''],
  ['b', 3, ''],
  ['a', 1, ''],
  ['c', 0, ''],
])('Moving %s to %d gives "%s"', (id, index, expected) => {
  // Stays empty when `onReorder` isn't called.
  let order = '';
  const onReorder = (next: { id: string }[]) => {
    order = next.map((item) => item.id).join('');
  };
  queueOperations({ items, editingId: 'a', onReorder }).move(id, index);
  expect(order).toBe(expected);
});
