/*
 * Renders the email sign-in form together with the dialog that asks for consent to the agreements.
 * The address, password, field errors and consent are kept here, while the request, its error and
 * the choice to remember the password belong to the parent. Both the form and the dialog send
 * through one submit function, which validates first, then checks consent, and then hands the
 * input to the parent. The layout changes the sizes and the order of the button and the consent
 * line, not this path.
 */
import './connection-forms.css';
import { ResultAlert } from '@renderer/components/actions/result-alert';
import { type SignInErrors, validateSignIn } from '@renderer/connections/sign-in-form';
import { pickText, textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { Button, Checkbox, Input, Modal } from 'antd';
import { useId, useState } from 'react';
import { type AgreementLink, AgreementLinks } from './agreements';
import { EmailField } from './email-field';
import { RememberPasswordSwitch } from './remember-password-switch';
import { useRestoreFocus } from './use-restore-focus';

/** Onboarding has large fields in one column; the settings have them side by side. */
export type FormLayout = 'onboarding' | 'settings';

export interface EmailLoginFormProps {
  language: InterfaceLanguage;
  layout?: FormLayout;
  /** The account to sign in to again. */
  defaultEmail?: string;
  /** Signing in again needs no new consent. */
  implicitAgreement?: boolean;
  /**
   * While true, the form's controls are disabled and submitting does nothing.
   */
  loading?: boolean;
  error?: string;
  /**
   * Defaults to the sign-in text in the current language.
   */
  submitLabel?: string;
  rememberPassword: boolean;
  encryptionAvailable: boolean;
  /**
   * With an empty list there is neither a consent line nor a dialog.
   */
  agreements: AgreementLink[];
  /** Its callback gets the address typed so far. */
  forgotPassword?: { label: string; onClick: (email: string) => void };
  onChangeRememberPassword: (remember: boolean) => void;
  onCancel?: () => void;
  onOpenExternal: (url: string) => void;
  onSubmit: (input: { email: string; password: string }) => void;
}

export function EmailLoginForm({
  language,
  layout = 'onboarding',
  defaultEmail = '',
  implicitAgreement = false,
  loading = false,
  error,
  submitLabel = pickText(language, '登录', 'Sign In'),
  rememberPassword,
  encryptionAvailable,
  agreements,
  forgotPassword,
  onChangeRememberPassword,
  onCancel,
  onOpenExternal,
  onSubmit,
}: EmailLoginFormProps) {
  // Sending disables the fields, which takes the focus from the one in use. This gives it back
  // when loading ends, so that a user can correct the input after a failure.
  useRestoreFocus(loading);
  const passwordId = useId();
  const [email, setEmail] = useState(defaultEmail);
  const [password, setPassword] = useState('');
  // Filled in on submit. Each field clears its own entry as soon as it is edited.
  const [errors, setErrors] = useState<SignInErrors>({});
  const [hasAgreed, setAgreed] = useState(false);
  const [isAsking, setAsking] = useState(false);
  const text = textIn(language);
  const isLarge = layout === 'onboarding';
  const size = isLarge ? 'large' : undefined;
  const links = <AgreementLinks {...{ agreements, language, onOpenExternal }} />;

  // Consent comes in as an argument because a state update isn't visible until the next render:
  // the dialog's OK handler would still read the old hasAgreed.
  const submit = ({ agreed }: { agreed: boolean }) => {
    if (loading) return;
    // Validation comes before the consent check, so the dialog doesn't open over a form with
    // invalid fields. Storing the result also clears old errors when both fields pass.
    const found = validateSignIn(email, password);
    setErrors(found);
    if (found.email || found.password) return;
    // Nothing is sent yet; the dialog's OK button calls submit again with agreed set to true.
    if (agreements.length > 0 && !implicitAgreement && !agreed) return setAsking(true);
    // Ticks the checkbox after consent in the dialog, so a retry after a failed sign-in doesn't
    // ask again.
    setAgreed(agreed);
    // The password goes out as typed, because spaces can be part of it.
    onSubmit({ email: email.trim(), password });
  };

  // Signing in again shows a statement in place of the checkbox, since there is nothing to tick.
  const consent = agreements.length > 0 && (
    <div className="kx-consent" data-field="email-agreement">
      {implicitAgreement ? (
        <>
          {text('重新登录即表示继续同意', 'Signing in again continues agreement to')}
          {links}
        </>
      ) : (
        <Checkbox
          checked={hasAgreed}
          disabled={loading}
          onChange={(event) => setAgreed(event.target.checked)}
        >
          {text('我已阅读并同意', 'I have read and agree to')}
          {links}
        </Checkbox>
      )}
    </div>
  );
  // Being a submit button, it takes the same path as pressing Enter in a field. It has no click
  // handler, which would submit twice.
  const submitButton = (
    <Button
      type="primary"
      htmlType="submit"
      size={size}
      block={isLarge}
      loading={loading}
      data-action="email-login-submit"
    >
      {submitLabel}
    </Button>
  );

  // The dialog stands beside the form and not inside it, so events from its buttons don't bubble
  // to the form's onSubmit.
  return (
    <>
      <form
        className="kx-connection-form"
        noValidate
        aria-busy={loading}
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          submit({ agreed: hasAgreed });
        }}
      >
        <div className="kx-form-fields" data-columns={isLarge ? undefined : 2}>
          <EmailField
            language={language}
            value={email}
            isInvalid={errors.email !== undefined}
            size={size}
            disabled={loading}
            autoComplete="username"
            data-field="email-login-email"
            onChange={(value) => {
              setEmail(value);
              // Keeps the password's error and drops the one for the address. With both fields
              // empty on submit, typing an address leaves the password marked.
              setErrors(({ password }) => ({ password }));
            }}
          />
          <FormField
            id={passwordId}
            label={text('密码', 'Password')}
            error={errors.password && text('请输入密码', 'Please enter your password')}
          >
            {(control) => (
              <Input.Password
                {...control}
                value={password}
                size={size}
                status={errors.password && 'error'}
                disabled={loading}
                autoComplete="current-password"
                placeholder={text('请输入密码', 'Enter your password')}
                data-field="email-login-password"
                onChange={(event) => {
                  setPassword(event.target.value);
                  // The reverse: the address keeps its error.
                  setErrors(({ email }) => ({ email }));
                }}
              />
            )}
          </FormField>
        </div>
        <div className="kx-form-options">
          <RememberPasswordSwitch
            language={language}
            checked={rememberPassword}
            disabled={loading}
            encryptionAvailable={encryptionAvailable}
            onChange={onChangeRememberPassword}
          />
          {forgotPassword && (
            <Button
              type="link"
              size="small"
              className="kx-inline-link"
              disabled={loading}
              onClick={() => forgotPassword.onClick(email.trim())}
            >
              {forgotPassword.label}
            </Button>
          )}
        </div>
        {error && <ResultAlert ok={false} text={error} />}
        {isLarge ? (
          <>
            {submitButton}
            {consent}
          </>
        ) : (
          <div className="kx-form-foot">
            {consent}
            <div className="kx-form-actions">
              {onCancel && (
                <Button type="text" disabled={loading} onClick={onCancel}>
                  {text('取消', 'Cancel')}
                </Button>
              )}
              {submitButton}
            </div>
          </div>
        )}
      </form>
      <Modal
        open={isAsking}
        width={420}
        title={text('阅读并同意协议', 'Review & Agree to Terms')}
        okText={text('同意并继续', 'Agree & Continue')}
        okButtonProps={{ autoFocus: true }}
        cancelText={text('取消', 'Cancel')}
        cancelButtonProps={{ type: 'text' }}
        onCancel={() => setAsking(false)}
        onOk={() => {
          // Closes the dialog first, because submit doesn't close it. The validation in submit
          // runs again on the same values.
          setAsking(false);
          submit({ agreed: true });
        }}
      >
        <p className="kx-consent">
          {text('请先阅读并同意', 'Please review and agree to')}
          {links}
          {text('，然后继续登录。', ' to continue signing in.')}
        </p>
      </Modal>
    </>
  );
}
