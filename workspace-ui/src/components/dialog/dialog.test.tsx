/*
 * Checks where the dialog puts the focus when it opens and closes, and what becomes of it inside a
 * hidden panel. The first two tests share Page, a host with an opener, a trigger button and a
 * dialog with several candidates for the focus. The others render a dialog directly, to control
 * when it mounts or is hidden. Focus is awaited with waitFor, as it may move later than the event
 * that causes it.
 */
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { SurfaceActiveScope } from '@ui-base/surface/surface-active';
import { ConfigProvider } from 'antd';
import { createRef, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { Dialog, type DialogProps } from './dialog';

afterEach(cleanup);

/**
 * Names the focused button by its text. An input has none, so the third test looks at the tag name
 * instead.
 */
const focused = () => document.activeElement?.textContent;

/**
 * The dialog's props are spread last, so a test can replace the title, open or onClose. The two
 * refs among them are also attached to buttons here, so a test need only pass an empty ref. With
 * removesOpener, the opener is unmounted while the dialog is open and can't take the focus back.
 */
function Page({ removesOpener = false, ...dialog }: Partial<DialogProps> & { removesOpener?: boolean }) {
  const [open, setOpen] = useState(false);
  return (
    <ConfigProvider theme={{ token: { motion: false } }}>
      {!(removesOpener && open) && (
        <button type="button" onClick={() => setOpen(true)}>
          open
        </button>
      )}
      <button type="button" ref={dialog.triggerRef as React.Ref<HTMLButtonElement>}>
        row
      </button>
      <Dialog title="Rename" open={open} onClose={() => setOpen(false)} {...dialog}>
        <button type="button">first</button>
        <button type="button" data-autofocus>
          marked
        </button>
        <button type="button" ref={dialog.initialFocusRef as React.Ref<HTMLButtonElement>}>
          chosen
        </button>
      </Dialog>
    </ConfigProvider>
  );
}

test('the focus goes to the marked element, and back to the opener', async () => {
  const user = userEvent.setup();
  const afterClose = vi.fn();
  render(<Page afterClose={afterClose} />);
  await user.click(screen.getByText('open'));
  await waitFor(() => expect(focused()).toBe('marked'));
  await user.keyboard('{Escape}');
  await waitFor(() => expect(focused()).toBe('open'));
  expect(afterClose).toHaveBeenCalledOnce();
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('an element named by the host comes first; an opener that is gone gives way to the trigger', async () => {
  const user = userEvent.setup();
  render(<Page removesOpener triggerRef={createRef()} initialFocusRef={createRef()} />);
  await user.click(screen.getByText('open'));
  await waitFor(() => expect(focused()).toBe('chosen'));
  await user.click(screen.getByRole('button', { name: '关闭' }));
  await waitFor(() => expect(focused()).toBe('row'));
});

test('a dialog that goes with what rendered it gives the focus back, too', async () => {
  const dialog = (isThere: boolean) => (
    <>
      <button type="button">row</button>
      {isThere && (
        <Dialog open title="Rename">
          <input />
        </Dialog>
      )}
    </>
  );
  const { rerender } = render(dialog(false));
  // The row is focused before the dialog mounts, so there is something to return to. The dialog is
  // later unmounted while open is still true, so it never sees an ordinary close.
  screen.getByText('row').focus();
  rerender(dialog(true));
  await waitFor(() => expect(document.activeElement?.tagName).toBe('INPUT'));
  rerender(dialog(false));
  await waitFor(() => expect(focused()).toBe('row'));
});

test('a dialog in a panel that gets hidden is not shown, and keeps what was typed into it', async () => {
  const user = userEvent.setup();
  const onClose = vi.fn();
  const panel = (active: boolean) => (
    <SurfaceActiveScope active={active}>
      <Dialog open title="Rename" onClose={onClose}>
        <input />
      </Dialog>
    </SurfaceActiveScope>
  );
  const { rerender } = render(panel(true));
  await user.type(screen.getByRole('textbox'), 'Tides');
  rerender(panel(false));
  await user.keyboard('{Escape}');
  expect([screen.queryByRole('dialog'), onClose.mock.calls]).toEqual([null, []]);
  rerender(panel(true));
  // The input is uncontrolled, so its text lives in the DOM element and would be lost if hiding
  // the panel unmounted it.
  expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe('Tides');
});
