import { cleanup, render, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test } from 'vitest';
import { NoticesProvider, useNotices } from './notices';

afterEach(cleanup);

function Buttons() {
  const { notify } = useNotices();
  return ['full', 'lost', 'left alone\nAdd "a"'].map((text) => (
    <button key={text} type="button" onClick={() => notify({ ok: false, text })}>
      {text}
    </button>
  ));
}

const told = () =>
  [...document.querySelectorAll('.ant-message-notice:not([class*="leave"])')].map(
    (notice) => notice.textContent,
  );

test('an error shared by three concurrent calls is shown once, beside other errors', async () => {
  const { getByText } = render(
    <NoticesProvider>
      <Buttons />
    </NoticesProvider>,
  );
  const [full, lost] = [getByText('full'), getByText('lost')];
  for (const button of [full, full, full, lost]) await userEvent.click(button);
  await waitFor(() => expect(told()).toEqual(['full', 'lost']));
});

test('an error with instructions is no toast, but stays until it is closed', async () => {
  const { getByText, findByText } = render(
    <NoticesProvider>
      <Buttons />
    </NoticesProvider>,
  );
  await userEvent.click(getByText(/^left alone/));
  expect((await findByText('Add "a"')).closest('.kx-lasting-notice')).toBeTruthy();
  expect(told()).not.toContain('left alone');
});
