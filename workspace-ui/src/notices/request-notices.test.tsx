/*
 * Publishes failures through the page region's own context value and reads back the message bodies
 * that reach the document. `Probe` captures that value on each render, so a tree from `page` has
 * to be rendered before `fail` is called. Timers are faked because notices count down and vanish
 * by themselves.
 */
import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react';
import {
  RequestNoticesContext,
  type RequestNoticesRegion,
} from '@workspace-ui/context/request-notices-context';
import { type ReactNode, useContext } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RequestNotices } from './request-notices';
import { ErrorNotification } from './requests/error-notification';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  // Unmounts first, so that timers cleared on unmount are still the fake ones.
  cleanup();
  vi.useRealTimers();
});

let region: RequestNoticesRegion;
function Probe() {
  region = useContext(RequestNoticesContext)!;
  return null;
}

const request = { method: 'GET', path: '/x' };
const fail = (message: string, signal?: AbortSignal) => {
  const error = new Error(message);
  act(() => region.publish({ error, request, signal }));
  return error;
};
const page = (inside?: ReactNode, active = true) => (
  <RequestNotices active={active}>
    <Probe />
    {inside}
  </RequestNotices>
);
/**
 * Holds no `Probe`: failures are still published through the page region and have to be routed in
 * here.
 */
const dialog = (
  <div role="dialog">
    <RequestNotices modal="d1">form</RequestNotices>
  </div>
);
const shown = () =>
  [...document.querySelectorAll('.kx-error-notification__body')].map((body) => body.textContent);

test('a failure behind an open dialog is shown in it, and moves to the page when the dialog closes', () => {
  const { rerender } = render(page(dialog));
  fail('no access');
  within(screen.getByRole('dialog')).getByText('no access');
  expect(shown()).toEqual(['no access']);
  // Closing the dialog unmounts its region, which hands the failure back to the page.
  rerender(page());
  expect(shown()).toEqual(['no access']);
  fail('later');
  expect(shown()).toEqual(['later', 'no access']);
  act(() => vi.advanceTimersByTime(3000));
  expect(shown()).toEqual([]);
});

test('a component that shows the failure of a reported request stays silent', () => {
  const { rerender } = render(page());
  const cause = fail('refused');
  const notification = (error: Error) => (
    <ErrorNotification title="Save" error={error}>
      {error.message}
    </ErrorNotification>
  );
  // The wrapper is a new error, but its cause has already been reported, and that silences it.
  rerender(page(notification(new Error('not saved', { cause }))));
  expect(shown()).toEqual(['refused']);
  rerender(page(notification(new Error('disk full'))));
  expect(shown()).toEqual(['disk full', 'refused']);
});

test('a hidden panel shows its failures once it is visible', () => {
  const { rerender } = render(page(null, false));
  fail('missed');
  // A hidden region registers no notice, so no countdown runs. Ten seconds would otherwise be
  // enough, as 3000 ms clear the notices in the first test.
  act(() => vi.advanceTimersByTime(10_000));
  expect(shown()).toEqual([]);
  rerender(page());
  expect(shown()).toEqual(['missed']);
});

test('a request that is given up takes its notice with it', () => {
  render(page());
  const controller = new AbortController();
  fail('slow', controller.signal);
  expect(shown()).toEqual(['slow']);
  act(() => controller.abort());
  expect(shown()).toEqual([]);
});

test('an error that was dismissed comes back only as another one', () => {
  const notification = (identity: string) => (
    <ErrorNotification title="Save" error={new Error('full')} identity={identity}>
      full
    </ErrorNotification>
  );
  const { rerender } = render(page(notification('1')));
  fireEvent.click(screen.getByRole('button', { name: '关闭通知' }));
  // Each render creates another `Error`, so it is the unchanged identity '1' that keeps the notice
  // hidden.
  rerender(page(notification('1')));
  expect(shown()).toEqual([]);
  rerender(page(notification('2')));
  expect(shown()).toEqual(['full']);
});
