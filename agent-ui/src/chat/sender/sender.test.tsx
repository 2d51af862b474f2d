/*
 * Tests the Sender as a host uses it: through its props, its handle, and key and paste events on
 * the real editor. `renderSender` mounts it and wraps the common changes in `act`, so that React
 * and the editor have settled before a test looks at the result. Most checks compare the draft as
 * plain text or as value nodes.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { Form, Input } from 'antd';
import { createRef } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { Sender } from './sender';
import type { SenderHandle, SenderProps } from './sender-props';
import {
  type SenderValue,
  type SenderValueNode,
  textToValue,
  valueToText,
  ZERO_WIDTH_CHAR,
} from './value/sender-value';

// antd's form items notify their watchers through a MessageChannel, which the test environment lacks.
vi.stubGlobal(
  'MessageChannel',
  class {
    /**
     * Posting does nothing, so messages sent through the stub are never delivered.
     */
    port1 = {};
    port2 = { postMessage() {} };
  },
);
// This undoes the console spies of single tests. The stubbed global stays in place for the whole
// file.
afterEach(() => vi.restoreAllMocks());

const skill = (label: string): SenderValueNode => ({ type: 'skillTagSlot', attrs: { label } });

async function renderSender(props: SenderProps = {}) {
  const ref = createRef<SenderHandle>();
  const { rerender } = render(<Sender ref={ref} {...props} />);
  // Pending effects and promises finish here, before the helpers rely on `getEditor()` giving an
  // editor.
  await act(async () => {});
  // The editor is looked up on each call, so a test doesn't hold on to one that an update has
  // replaced.
  const editor = () => ref.current!.getEditor()!;
  return {
    sender: () => ref.current!,
    editor,
    text: () => valueToText(ref.current!.getValue()),
    set: (value: SenderValue) => act(async () => ref.current!.setValue(value)),
    press: (key: string) => act(async () => void fireEvent.keyDown(editor().view.dom, { key })),
    update: (next: SenderProps) => act(async () => rerender(<Sender ref={ref} {...next} />)),
  };
}

// These drafts contain what HTML parsing tends to alter: runs of blanks, a tab, markup characters
// and empty lines.
test.each(['  two  blanks \n\n\tand a tab', '<b>a</b> &amp; <', '\n\n'])(
  'The text %j is loaded unchanged',
  async (draft) => {
    const { text, set } = await renderSender({ defaultContent: textToValue(draft) });
    expect(text()).toBe(draft);
    // The doubled draft differs from the loaded one, so a `setValue` without effect would fail the
    // next check.
    await set(textToValue(draft + draft));
    expect(text()).toBe(draft + draft);
  },
);

test('A node that the editor cannot hold is left out, and the rest of the draft stays', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { text, set } = await renderSender();
  // A ProseMirror schema accepts neither an unknown node type nor a text node with an empty
  // string. Both must go without taking 'a' and 'b' with them.
  await set([
    { type: 'text', text: 'a' },
    { type: 'poll' as never },
    { type: 'text', text: '' },
    { type: 'text', text: 'b' },
  ]);
  expect(text()).toBe('ab');
  expect(log).toHaveBeenCalledWith('parseRichTextValue2Content error', expect.any(Error));
});

test('Nested lists and mentions become text', async () => {
  const { sender, text } = await renderSender();
  act(() =>
    sender().setValue(
      '<ul><li><p>a</p><ol start="9"><li><p>b</p><p>c</p></li></ol></li></ul><p><span data-type="mention" data-label="Ann"></span></p>',
    ),
  );
  // Nested lines are indented by the width of the marker above them: two blanks for '- ' and three
  // more for '9. ', which puts 'c' behind five blanks. The ordered list keeps its start number.
  expect(text()).toBe('- a\n  9. b\n     c\n@Ann');
});

test('A change over the limit is refused whole, but a text over the limit can be shortened', async () => {
  const onMaxLengthExceed = vi.fn();
  const { text, set } = await renderSender({
    defaultContent: textToValue('123456'),
    richTextAreaProps: { maxLength: 3, onMaxLengthExceed },
  });
  // The draft of 6 characters is already over the limit of 3. Five characters are still too many,
  // but fewer than before, so this change is accepted.
  await set(textToValue('12345'));
  // The line break counts, so this is 7 characters against the present 5. The change is refused
  // and no part of it is kept.
  await set(textToValue('12345\n7'));
  expect(text()).toBe('12345');
  expect(onMaxLengthExceed).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ preLength: 5, nextLength: 7 }),
  );
});

test('Adjacent tags get a separator that Backspace removes together with the tag before it', async () => {
  const { sender, editor, press } = await renderSender({ defaultContent: [skill('a')] });
  // The paragraph opens at position 0 and the first tag spans 1 to 2, so the second tag goes
  // directly behind it.
  await act(async () => editor().chain().insertContentAt(2, skill('b')).run());
  expect(editor().state.doc.textContent).toBe(ZERO_WIDTH_CHAR);
  // The separator is in the document but not in the value, which holds just the two tags.
  expect(sender().getValue()).toHaveLength(2);
  // The separator now spans 2 to 3, so the caret stands between it and the second tag.
  act(() => void editor().commands.setTextSelection(3));
  await press('Backspace');
  expect(sender().getValue()).toMatchObject([skill('b')]);
});

test('A lone mode tag shows the placeholder, and its removal is reported once', async () => {
  const onRemoveModeTag = vi.fn();
  const mode: SenderValueNode = { type: 'modeTagSlot', attrs: { label: 'write' } };
  const { set } = await renderSender({
    defaultContent: [mode],
    richTextAreaProps: { placeholder: 'Ask', onRemoveModeTag },
  });
  expect(document.querySelector('span[data-placeholder=Ask]')).not.toBeNull();
  await act(async () => screen.getByLabelText('移除模式').click());
  await set(textToValue('a'));
  // `toMatchObject` also compares the array's length, so a second report after `set` would fail
  // here.
  expect(onRemoveModeTag.mock.calls.map(([tag]) => tag)).toMatchObject([mode]);
});

// The two lengths lie on either side of the limit: 5000 characters stay text, and one more makes a
// tag.
test.each([
  [5000, 'text'],
  [5001, 'longTextTagSlot'],
])('A paste of %i characters becomes %s', async (length, type) => {
  const { sender, editor } = await renderSender({ richTextAreaProps: { longTextPasteConfig: true } });
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'x'.repeat(length));
  await act(async () => void editor().view.dom.dispatchEvent(new ClipboardEvent('paste', { clipboardData })));
  expect(sender().getValue()).toMatchObject([{ type, text: 'x'.repeat(length) }]);
});

test('The draft survives a change of props and of extensions, and clearStack empties the undo history', async () => {
  const { sender, editor, text, set, update } = await renderSender();
  await set(textToValue('draft'));
  sender().clearStack();
  // `can()` only asks whether the command would work and undoes nothing.
  expect(editor().can().undo()).toBe(false);
  await update({ richTextAreaProps: { extensions: [], disabled: true } });
  expect([text(), editor().isEditable]).toEqual(['draft', false]);
});

/**
 * The field is required and starts empty, so validation of the form fails.
 */
const requiredField = () => (
  <Form.Item name="title" rules={[{ required: true }]}>
    <Input />
  </Form.Item>
);

// The last column counts calls of `onSend`: one for Enter and one for `submit()`, or none when
// sending is blocked.
test.each<[string, SenderProps, number]>([
  ['an idle Sender', {}, 2],
  ['a Sender that is sending', { sending: true }, 2],
  ['a disabled Sender', { sendDisabled: true }, 0],
  ['a Sender with an invalid field', { renderHeader: requiredField }, 0],
])('Enter and submit on %s', async (_, props, sends) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const onSend = vi.fn();
  const { sender, press, text } = await renderSender({ ...props, defaultContent: textToValue('hi'), onSend });
  await press('Enter');
  await act(() => sender().submit());
  expect(onSend).toHaveBeenCalledTimes(sends);
  expect(text()).toBe('hi');
});
