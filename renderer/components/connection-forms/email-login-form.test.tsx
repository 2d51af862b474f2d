/*
 * Tests the consent rules of the email sign-in form through its rendered fields and buttons. A
 * shared helper types an address and a password and presses Enter, and each test goes on from the
 * state that this leaves: an open consent dialog, or a form that was sent at once.
 */
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { signInAgreements } from './agreements';
import { EmailLoginForm, type EmailLoginFormProps } from './email-login-form';

// Unmounts the form, so that the next test's queries don't match fields of this one.
afterEach(cleanup);

/** Fills the form in and sends it. */
async function signIn(props: Partial<EmailLoginFormProps> = {}) {
  const onSubmit = vi.fn();
  render(
    <EmailLoginForm
      language="en-US"
      rememberPassword={false}
      encryptionAvailable
      agreements={signInAgreements('en-US')}
      onChangeRememberPassword={() => {}}
      onOpenExternal={() => {}}
      onSubmit={onSubmit}
      {...props}
    />,
  );
  const user = userEvent.setup();
  // The spaces around both values are deliberate: the address must arrive trimmed and the password
  // unchanged, as the expected value below shows.
  await user.type(screen.getByLabelText('Email'), ' lin@acme.example ');
  await user.type(screen.getByLabelText('Password'), ' secret {Enter}');
  return { user, onSubmit };
}
const sent = { email: 'lin@acme.example', password: ' secret ' };

test('nothing is sent before its user has agreed', async () => {
  const { user, onSubmit } = await signIn();
  // The helper's Enter has already opened the dialog. Its Cancel is the one on the page, since the
  // default layout renders none in the form.
  await user.click(screen.getByRole('button', { name: 'Cancel' }));
  expect(onSubmit).not.toHaveBeenCalled();
  await user.click(screen.getByRole('button', { name: 'Sign In' }));
  await user.click(screen.getByRole('button', { name: 'Agree & Continue' }));
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith(sent);
  // Agreeing in the dialog also ticks the form's checkbox.
  expect(screen.getByRole<HTMLInputElement>('checkbox').checked).toBe(true);
});

test('signing in again needs no new consent', async () => {
  const { onSubmit } = await signIn({ implicitAgreement: true });
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith(sent);
});

test('opening an agreement is not agreeing', async () => {
  const onOpenExternal = vi.fn();
  const { user } = await signIn({ onOpenExternal });
  await user.click(screen.getByRole('button', { name: 'Cancel' }));
  // The link's text can occur in the form and in the dialog, so the first match is taken.
  await user.click(screen.getAllByText('Terms of Service')[0]!);
  expect(onOpenExternal).toHaveBeenCalledExactlyOnceWith(signInAgreements('en-US')[0]!.href);
  expect(screen.getByRole<HTMLInputElement>('checkbox').checked).toBe(false);
});
