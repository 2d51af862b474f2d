/*
 * Renders the form that requests a password reset email. It keeps the typed address and its
 * validation error, while the parent sends the request and passes back loading, an error or a
 * notice of what was sent. That notice is tied to its address, so the form changes between first
 * sending and resending as the address is edited.
 */
import './connection-forms.css';
import { ResultAlert } from '@renderer/components/actions/result-alert';
import { type SignInErrors, validateResetEmail } from '@renderer/connections/sign-in-form';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button } from 'antd';
import { useState } from 'react';
import { EmailField } from './email-field';
import type { FormLayout } from './email-login-form';
import { useRestoreFocus } from './use-restore-focus';

/** The address that a reset was sent to, and the service's response. */
export interface ResetSentNotice {
  email: string;
  message: string;
}

export interface PasswordResetRequestFormProps {
  language: InterfaceLanguage;
  layout?: FormLayout;
  /**
   * The initial value of the field, such as the address already typed in the sign-in form.
   */
  defaultEmail?: string;
  loading?: boolean;
  error?: string;
  sentMessage?: ResetSentNotice;
  onBack: () => void;
  onSubmit: (input: { email: string }) => void;
}

export function PasswordResetRequestForm({
  language,
  layout = 'onboarding',
  defaultEmail = '',
  loading = false,
  error,
  sentMessage,
  onBack,
  onSubmit,
}: PasswordResetRequestFormProps) {
  // The field is disabled while the request runs and would otherwise stay without the focus
  // afterwards.
  useRestoreFocus(loading);
  const [email, setEmail] = useState(defaultEmail);
  const [emailError, setEmailError] = useState<SignInErrors['email']>();
  const text = textIn(language);
  const isLarge = layout === 'onboarding';
  const size = isLarge ? 'large' : undefined;
  // The notice counts only for the address it was sent to. Editing the address hides the message
  // and brings back the first button text; typing the same address again restores both. Without a
  // notice this is false even for an empty field, as undefined isn't an empty string.
  const isSent = sentMessage?.email === email.trim();

  const submit = () => {
    // Ignores a submit while a request is running, so one address isn't sent twice at once.
    if (loading) return;
    const found = validateResetEmail(email);
    // Stores undefined for a valid address, which clears an earlier error.
    setEmailError(found);
    if (!found) onSubmit({ email: email.trim() });
  };

  // Shared by both layouts: alone and full width in onboarding, beside a back button in the
  // settings.
  const submitButton = (
    <Button type="primary" htmlType="submit" size={size} block={isLarge} loading={loading}>
      {isSent ? text('重新发送邮件', 'Resend Email') : text('发送重置邮件', 'Send Reset Email')}
    </Button>
  );

  return (
    <form
      className="kx-connection-form"
      noValidate
      aria-busy={loading}
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
    >
      <div className="kx-form-intro">
        <Button type="link" size="small" className="kx-inline-link" disabled={loading} onClick={onBack}>
          {text('← 返回邮箱登录', '← Back to Email Sign In')}
        </Button>
        <p>
          {text(
            '输入注册邮箱，我们将向你发送密码重置邮件。',
            'Enter your registered email address and we will send you a password reset link.',
          )}
        </p>
      </div>
      <EmailField
        language={language}
        value={email}
        isInvalid={emailError !== undefined}
        size={size}
        disabled={loading}
        autoComplete="email"
        onChange={(value) => {
          setEmail(value);
          // The error was about the old text, so it goes at the first edit and the next submit
          // checks again.
          setEmailError(undefined);
        }}
      />
      {isSent && sentMessage.message && <ResultAlert ok text={sentMessage.message} />}
      {error && <ResultAlert ok={false} text={error} />}
      {isLarge ? (
        submitButton
      ) : (
        <div className="kx-form-actions">
          <Button type="text" disabled={loading} onClick={onBack}>
            {text('返回', 'Back')}
          </Button>
          {submitButton}
        </div>
      )}
    </form>
  );
}
