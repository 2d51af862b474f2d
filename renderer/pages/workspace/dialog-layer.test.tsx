import { cleanup, render } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Modal } from 'antd';
import { afterEach, expect, test, vi } from 'vitest';
import { DialogLayer } from './dialog-layer';

afterEach(cleanup);

test('Escape closes a dialog only while it is shown', async () => {
  const onCancel = vi.fn();
  const layer = (hidden: boolean) => (
    <DialogLayer hidden={hidden}>
      <Modal open onCancel={onCancel} />
    </DialogLayer>
  );
  const { rerender } = render(layer(false));
  rerender(layer(true));
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}');
  expect(onCancel).not.toHaveBeenCalled();
  rerender(layer(false));
  await userEvent.keyboard('{Escape}');
  expect(onCancel).toHaveBeenCalledOnce();
});
