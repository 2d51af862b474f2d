/*
 * Renders the whole panel, with its real editor, and checks it through the page: what Enter sends,
 * which buttons appear, how many dropped files are taken, how references are removed and whether
 * one broken region spares the rest.
 */
import { fireEvent, screen } from '@testing-library/react';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
// Loaded here, so that the time it takes doesn't count against the first test.
import './composer/composer-view';
import { HalvetBot } from './halvet-bot';
import type { HalvetBotProps } from './halvet-bot-props';

async function showPanel(props: Partial<HalvetBotProps>) {
  const onSend = vi.fn();
  // The given props come last, so a test can replace any of these defaults.
  renderInProvider(
    <HalvetBot messages={[]} draft=" hello " onDraftChange={() => {}} onSend={onSend} {...props} />,
  );
  // The composer is loaded lazily, so the text box has to be waited for.
  return { onSend, editor: await screen.findByRole('textbox') };
}

test('Enter sends the text with its indentation, except while an input method is composing', async () => {
  const { onSend, editor } = await showPanel({ draft: '\n  hello\n' });
  // Browsers report key code 229 while an input method handles the key. Comparing the full list of
  // calls below proves that this press sent nothing.
  fireEvent.keyDown(editor, { key: 'Enter', keyCode: 229 });
  fireEvent.keyDown(editor, { key: 'Enter' });
  await vi.waitFor(() => expect(onSend.mock.calls).toEqual([[{ text: '  hello', attachments: [] }]]));
});

// Blank text can't be sent alone but can with a finished attachment. The last two rows differ in
// `canSendWhileStreaming`, which keeps the send button beside the stop button.
test.each<[Partial<HalvetBotProps>, string]>([
  [{ draft: ' ' }, '(发送)'],
  [{ draft: ' ', attachments: [{ key: '1', name: 'a' }] }, '发送'],
  [{ attachments: [{ key: '1', name: 'a', status: 'uploading' }] }, '(发送)'],
  [{ isSubmitting: true }, '(发送)'],
  [{ isAvailable: false }, '(发送)'],
  [{ isSending: true }, '(发送)'],
  [{ isSending: true, onCancel() {} }, '停止'],
  [{ isSending: true, canSendWhileStreaming: true, onCancel() {} }, '停止 发送'],
])('the buttons for %j are %s, with disabled ones in brackets', async (props, expected) => {
  await showPanel(props);
  const buttons = [...document.querySelectorAll<HTMLButtonElement>('.kx-halvet-bot__submit')];
  const names = buttons.map((button) =>
    button.disabled ? `(${button.getAttribute('aria-label')})` : button.getAttribute('aria-label'),
  );
  expect(names.join(' ')).toBe(expected);
});

test('only as many dropped files are taken as the limit allows', async () => {
  const onFilesAdded = vi.fn();
  // Nine attachments leave room for one more under the default limit, so the second file is
  // dropped.
  const attachments = Array.from({ length: 9 }, (_, index) => ({ key: String(index), name: 'a' }));
  const { editor } = await showPanel({ attachments, onFilesAdded });
  const files = [new File([], 'first'), new File([], 'second')];
  fireEvent.drop(editor, { dataTransfer: { files } });
  expect(onFilesAdded.mock.calls[0]?.[0].map(({ name }: File) => name)).toEqual(['first']);
});

test('references beyond the fifth are listed behind a count, and can be removed there', async () => {
  // Seven references show five tags and "+2". The sixth, "f", has index 5, which is the one that
  // `toSpliced(5, 1)` leaves out.
  const selected = [...'abcdefg'].map((name) => ({ uri: `halvet://${name}`, name, type: 'file' as const }));
  const onChange = vi.fn();
  await showPanel({ references: { rows: [], selected, onChange } });
  expect(screen.queryByLabelText('移除引用: halvet://f')).toBeNull();
  fireEvent.click(screen.getByText('+2'));
  fireEvent.click(await screen.findByLabelText('移除引用: halvet://f'));
  expect(onChange).toHaveBeenCalledWith(selected.toSpliced(5, 1));
});

test('a region that fails leaves the others working', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The error is thrown while the list renders, and the draft must still be in the editor.
  const { editor } = await showPanel({ messageList: <Broken /> });
  screen.getByText('消息列表显示失败');
  expect(editor.textContent).toBe(' hello ');
});

function Broken(): never {
  throw new Error('Broken');
}
