import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { LocalUploadForm } from './local-upload-form';
import type { LocalUploadFormProps } from './local-upload-form-props';
import { createLocalUploadTranslate } from './local-upload-texts';

afterEach(cleanup);

async function renderWithFiles(names: string[], props: Partial<LocalUploadFormProps> = {}) {
  const message = { error: vi.fn(), info: vi.fn(), warning: vi.fn() };
  const onSubmit = vi.fn<LocalUploadFormProps['onSubmit']>(() => true);
  render(
    <LocalUploadForm
      initialParentUri="halvet://resources/in/"
      limitMessage="too many"
      maxResourceCount={2}
      message={message}
      translate={createLocalUploadTranslate('en-US')}
      validateFile={({ name }) => (name === 'huge' ? 'too large' : undefined)}
      renderDirectory={() => null}
      renderLayout={(layout) => (
        <>
          {layout.children}
          <button type="button" disabled={!layout.canSubmit} onClick={layout.onSubmit}>
            Send
          </button>
        </>
      )}
      onSubmit={onSubmit}
      {...props}
    />,
  );
  const files = names.map((name) => new File([], name));
  fireEvent.change(document.querySelector('input[type="file"]')!, { target: { files } });
  await waitFor(() => expect(isDisabled('Delete')).toBe(false));
  return { message, onSubmit };
}

const button = (name: string) => screen.getAllByRole<HTMLButtonElement>('button', { name })[0]!;
const isDisabled = (name: string) => button(name).disabled;
const rows = () => screen.queryAllByRole('listitem').map((row) => row.textContent);

test('above the limit all rows are kept, and they can be submitted once one is removed', async () => {
  const { message } = await renderWithFiles(['a', 'b', 'c']);
  expect(message.warning.mock.calls).toEqual([['too many']]);
  expect(screen.getByText('3/2 resources').dataset.failed).toBeDefined();
  expect(isDisabled('Send')).toBe(true);
  fireEvent.click(button('Delete'));
  expect(isDisabled('Send')).toBe(false);
});

test('a form that retains the latest rows drops the oldest', async () => {
  const { message } = await renderWithFiles(['a', 'b', 'c'], { retainLatestResources: true });
  expect(rows()).toEqual(['b', 'c']);
  expect(message.warning).toHaveBeenCalledOnce();
  expect(isDisabled('Send')).toBe(false);
});

test('two files of one name are marked, and nothing can be submitted until one is removed', async () => {
  await renderWithFiles(['a', 'a']);
  expect(rows()).toEqual(['a', 'a'].map((name) => `${name}Same name as another item; remove one`));
  expect(isDisabled('Send')).toBe(true);
  fireEvent.click(button('Delete'));
  expect(rows()).toEqual(['a']);
  expect(isDisabled('Send')).toBe(false);
});

test.each([
  ['the owner forbids it', { submissionEnabled: false }],
  ['there is no target', { initialParentUri: '' }],
])('nothing can be submitted while %s', async (_, props) => {
  await renderWithFiles(['a'], props);
  expect(isDisabled('Send')).toBe(true);
});

test('taken items leave the list, error rows stay, and the form is locked', async () => {
  const { onSubmit } = await renderWithFiles(['a', 'huge']);
  fireEvent.click(button('Send'));
  await waitFor(() => expect(rows()).toEqual(['hugetoo large']));
  expect(onSubmit.mock.calls).toMatchObject([[[{ relativePath: 'a' }], 'halvet://resources/in/']]);
  expect(['Add file', 'Delete'].map(isDisabled)).toEqual([true, true]);
});

test.each([
  ['declines', async () => false, []],
  ['throws', () => Promise.reject(new Error('offline')), [['offline']]],
  ['throws without a message', () => Promise.reject(new Error()), [['Import failed. Please try again.']]],
])('when the owner %s, the items stay and can be sent again', async (_, onSubmit, errors) => {
  const { message } = await renderWithFiles(['a'], { onSubmit });
  fireEvent.click(button('Send'));
  expect(isDisabled('Send')).toBe(true);
  await waitFor(() => expect(isDisabled('Send')).toBe(false));
  expect(rows()).toEqual(['a']);
  expect(message.error.mock.calls).toEqual(errors);
});

test('clicks while a picker is open show one notice', async () => {
  const { message } = await renderWithFiles(['a']);
  const addFile = button('Add file');
  for (let click = 0; click < 3; click++) fireEvent.click(addFile);
  expect(message.info).toHaveBeenCalledOnce();
});

test.each([
  ['zh-CN', '已选 1 个'],
  ['en-US', '1/2 resources'],
] as const)("in %s a counter with the owner's Chinese text reads %s", (language, expected) => {
  const params = { placeholder1: 1, local_upload_max_resource_count: 2 };
  const key = '{placeholder1}/{local_upload_max_resource_count}_资源';
  expect(createLocalUploadTranslate(language)(key, params, '已选 {placeholder1} 个')).toBe(expected);
});
