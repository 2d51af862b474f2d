/*
 * Drives the whole preview through a failed editor load: open, type, retry, save.
 */
import { act, fireEvent, screen } from '@testing-library/react';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
import { FilePreview } from '../file-preview';

// The import itself succeeds but yields no component, so `importEditor` throws on the first load
// and again on the retry.
vi.mock('../editor/file-preview-code-editor', () => ({ FilePreviewCodeEditor: undefined }));

const click = (name: string) => act(async () => screen.getByRole('button', { name }).click());

test('when the editor fails to load, a text area takes over and the draft is saved', async () => {
  const save = vi.fn(async () => undefined);
  const source = { path: '', fileName: 'a.txt', content: 'one' };
  renderInProvider(<FilePreview tabs={[{ kind: 'file', key: 'a', source, editing: { save } }]} />);
  await click('编辑');
  fireEvent.change(await screen.findByLabelText('编辑正文'), { target: { value: 'two' } });
  await click('重试');
  // The text survives the failed retry because the draft is held by the session and the text area
  // only displays it.
  expect(screen.getByLabelText('编辑正文')).toHaveProperty('value', 'two');
  await click('保存');
  expect(save).toHaveBeenCalledWith('two', expect.anything());
});
