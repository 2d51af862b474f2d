/*
 * Tests the whole select as a user meets it: choosing by keyboard and mouse, the values put into
 * the form, tags that outlive their options, and the loading and empty messages. The `value` prop
 * does not change after `onChange` in these tests, so later steps still start from the value first
 * passed.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { Select, type SelectProps } from './select';
import { SelectOption } from './select-option';

afterEach(cleanup);

/**
 * The fixed locale makes the built-in labels English, whatever the interface language.
 */
const fruit = (props: SelectProps, names = ['apple', 'banana', 'cherry']) => (
  <Select name="fruit" locale="en-US" {...props}>
    {names.map((name) => (
      <SelectOption key={name} value={name}>
        The {name}
      </SelectOption>
    ))}
  </Select>
);
const focused = () => document.activeElement?.textContent;

test('one value is chosen and sent, however many are given', async () => {
  const user = userEvent.setup();
  const onChange = vi.fn();
  // A single select takes the first of the given values and ignores the rest, in the trigger and
  // in the hidden form field.
  const { container } = render(fruit({ value: ['banana', 'cherry'], onChange }));
  const sent = [...container.querySelectorAll('input')].map(({ value }) => value);
  expect([screen.getByRole('combobox').textContent, sent]).toEqual(['The banana', ['banana']]);

  await user.tab();
  await user.keyboard('{ArrowDown}');
  expect(focused()).toBe('The banana');
  await user.keyboard('{Enter}');
  // Choosing the option that is already selected closes the list without reporting a change.
  expect(onChange).not.toHaveBeenCalled();
  // The first Enter opens the list again at banana, the arrow moves to cherry and the second Enter
  // chooses it.
  await user.keyboard('{Enter}{ArrowDown}{Enter}');
  expect(onChange).toHaveBeenCalledExactlyOnceWith(['cherry']);
  // The trigger has the focus again and still says banana, since the prop was not updated.
  expect([screen.queryByRole('listbox'), focused()]).toEqual([null, 'The banana']);
});

test('several values stay chosen while a search on the server replaces the options', async () => {
  const user = userEvent.setup();
  const onChange = vi.fn();
  const props = { multiple: true, searchable: true, filterOption: false, value: ['apple', 'plum'], onChange };
  const { rerender } = render(fruit(props));
  // A searchable trigger is found by the role button, not combobox as in the other tests. No
  // option exists for "plum", so its value serves as its label.
  await user.click(screen.getByRole('button', { name: 'The apple, plum' }));
  rerender(fruit(props, ['cherry']));
  // The options now hold only cherry, yet the tag keeps the label "The apple" from the earlier
  // ones.
  screen.getByRole('button', { name: 'Remove The apple' });
  await user.click(screen.getByRole('option', { name: 'The cherry' }));
  expect(onChange).toHaveBeenLastCalledWith(['apple', 'plum', 'cherry']);
  fireEvent.click(screen.getByRole('button', { name: 'Remove plum' }));
  // Cherry is absent because the choice above was reported but not passed back as `value`.
  expect(onChange).toHaveBeenLastCalledWith(['apple']);
});

test('a list that is loading shows no options, and an empty one says so', async () => {
  const user = userEvent.setup();
  const { rerender } = render(fruit({ loading: true }));
  await user.click(screen.getByRole('combobox'));
  screen.getByRole('progressbar', { name: 'Loading options…' });
  expect(screen.queryByRole('option')).toBeNull();
  // The list stays open across this render, so the message changes in place.
  rerender(fruit({}, []));
  expect(screen.getByRole('status').textContent).toBe('No matching options');
});
