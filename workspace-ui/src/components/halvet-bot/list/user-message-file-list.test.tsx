import { fireEvent, screen } from '@testing-library/react';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
import { UserMessageFileList } from './user-message-file-list';

test('a card is a link unless it has a preview of its own or none, and closing it previews nothing', () => {
  const url = 'https://example.com/';
  const [onPreview, onClose] = [vi.fn(), vi.fn()];
  renderInProvider(
    <UserMessageFileList
      keyPrefix="sent-"
      items={[
        { title: 'page', type: 'link', url },
        { title: 'report', type: 'pdf', url },
        { title: 'off', url, previewEnabled: false },
        { title: 'own', url, closable: true, onPreview, onClose },
      ]}
    />,
  );
  const links = screen.getAllByRole<HTMLAnchorElement>('link');
  expect(links.map(({ textContent, target }) => `${textContent} ${target}`)).toEqual([
    'pageLINK _blank',
    'reportPDF _self',
  ]);
  fireEvent.click(screen.getByLabelText('移除附件'));
  fireEvent.click(screen.getByText('own'));
  expect([onClose.mock.calls.length, onPreview.mock.calls.length]).toEqual([1, 1]);
});
