/*
 * Checks the error view through the DOM: first the details section with its copy button, then
 * which drawing appears for a given size and illustration.
 */
import { act, cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { initUiI18n } from '@workspace-ui/i18n/translate';
import { afterEach, expect, test, vi } from 'vitest';
import { ErrorContent } from './error-content';

// The first test switches the language, so it is set back before the next one.
afterEach(() => {
  cleanup();
  initUiI18n();
});

test('details are unfolded and copied in the language of the interface; a refused copy says so', async () => {
  const user = userEvent.setup();
  // `userEvent.setup()` installs its own clipboard, so the spy has to come after it.
  const write = vi.spyOn(navigator.clipboard, 'writeText');
  render(<ErrorContent title="Failed" details="stack" labels={{ details: 'Mehr' }} />);
  await user.click(screen.getByRole('button', { name: 'Mehr' }));
  screen.getByText('诊断信息');
  // The panel is already open here and must change its language in place.
  act(() => initUiI18n('en'));
  screen.getByText('Diagnostics');

  await user.click(screen.getByRole('button', { name: 'Copy details' }));
  expect(write).toHaveBeenCalledWith('stack');
  await screen.findByText('Copied', { selector: '[role="status"]' });
  write.mockRejectedValueOnce(new Error('refused'));
  await user.click(screen.getByRole('button', { name: 'Copy details' }));
  await screen.findByText('Copy failed', { selector: '[role="status"]' });
});

test.each([
  ['default', undefined, 'load-failed'],
  ['default', null, null],
  ['compact', 'crash', 'crash'],
  ['inline', 'crash', null],
] as const)('at size %s with the illustration %s the drawing is %s', (size, illustration, expected) => {
  // Details made up of blanks count as none, so there must be no button.
  render(<ErrorContent title="Failed" details="  " size={size} illustration={illustration} />);
  const view = screen.getByRole('alert');
  expect(view.getAttribute('data-illustration')).toBe(expected);
  expect(view.querySelector('svg') !== null).toBe(expected !== null);
  expect(screen.queryByRole('button')).toBeNull();
});
