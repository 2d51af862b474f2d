/*
 * Shows the current connection, if there is one, above a card whose tabs switch between account
 * sign-in and an API key. authTab picks the form and, outside the API key tab, showResetPassword
 * swaps sign-in for the reset request. The forms report through callbacks, and the feedback comes
 * back in one of two places: failures of the email forms inside the form, other results in the
 * alert at the bottom. The only state kept here is the email address carried between the two email
 * forms.
 */
import './connection-step.css';
import { ResultAlert } from '@renderer/components/actions/result-alert';
import { signInAgreements } from '@renderer/components/connection-forms/agreements';
import { EmailLoginForm } from '@renderer/components/connection-forms/email-login-form';
import { PasswordResetRequestForm } from '@renderer/components/connection-forms/password-reset-request-form';
import type { LoginMethod } from '@renderer/connections/active-profile';
import { formatConnectionLabel } from '@renderer/connections/connection-label';
import { HAS_HOSTED_SERVICE } from '@renderer/connections/service-url';
import { textIn } from '@renderer/language/pick-text';
import { SteadyText } from '@ui-base/controls/primitives/steady-text';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Button } from 'antd';
import { useState } from 'react';
import { ApiKeyConnectForm, type ConnectionStepProps } from './api-key-connect-form';
import { Notice } from './notice';
import { StepHeader } from './step-header';

/** The onboarding step that connects to a server by account, API key or the command line's configuration. */
export function ConnectionStep(props: ConnectionStepProps) {
  const { language, copy, credentialsState, activeProfile, authTab, feedback, busy } = props;
  const text = textIn(language);
  // Undefined without feedback and on success. The alert at the bottom skips failures outside the
  // API key tab, because the email forms already show this text.
  const formError = feedback?.ok === false ? feedback.text : undefined;
  // Set only while the API key tab isn't open: it marks that tab and gives it a tooltip. Once the
  // tab is open, the form itself makes the import offer.
  const hasDetectedConfig = credentialsState.detectedLocalConfig !== null && authTab !== 'api-key';
  // Kept above the forms, because switching between them unmounts the one in which the address was
  // typed.
  const [typedEmail, setTypedEmail] = useState('');
  // '|| undefined' leaves the attribute off. React would write a plain false out as
  // data-news="false", which a CSS selector for the attribute's mere presence still matches.
  const tab = (method: LoginMethod, label: string) => (
    <button
      type="button"
      role="tab"
      aria-selected={method === authTab}
      data-news={(method === 'api-key' && hasDetectedConfig) || undefined}
      onClick={() => props.onSelectAuthTab(method)}
    >
      <SteadyText text={label} />
    </button>
  );

  // Without a hosted service the email tab is hidden, but authTab alone still picks the form, so
  // it must then be 'api-key'.
  return (
    <>
      <StepHeader title={copy.connectTitle} note={copy.connectSub} />
      {activeProfile && (
        <Notice
          data-section="onboarding-active-connection"
          tone="success"
          title={text('已连接：', 'Connected: ') + formatConnectionLabel(activeProfile, language)}
          note={(activeProfile.kind === 'email' && activeProfile.email) || activeProfile.baseUrl}
          action={
            <Button
              size="small"
              type="primary"
              data-action="onboarding-continue-connected"
              onClick={props.onContinueConnected}
            >
              {text('继续接入 Agent →', 'Continue to Agents →')}
            </Button>
          }
        />
      )}
      <section className="kx-method-card">
        <div className="kx-method-tabs" role="tablist" aria-label={text('连接方式', 'Connection method')}>
          {HAS_HOSTED_SERVICE && tab('email', copy.tabEmail)}
          <Tooltip
            content={
              hasDetectedConfig &&
              text(
                '检测到已有 Quorindale 配置，切换后可一键导入',
                'Existing Quorindale config detected — switch tab to import',
              )
            }
          >
            {tab('api-key', copy.tabApiKey)}
          </Tooltip>
        </div>
        {authTab === 'api-key' ? (
          <ApiKeyConnectForm {...props} />
        ) : props.showResetPassword ? (
          <PasswordResetRequestForm
            language={language}
            defaultEmail={typedEmail}
            loading={busy}
            error={formError}
            sentMessage={props.resetSent}
            onBack={() => props.onShowResetPassword(false)}
            onSubmit={props.onResetSubmit}
          />
        ) : (
          <EmailLoginForm
            language={language}
            defaultEmail={typedEmail}
            loading={busy}
            error={formError}
            submitLabel={copy.loginAndContinue}
            rememberPassword={props.rememberPassword}
            encryptionAvailable={credentialsState.encryptionAvailable}
            agreements={signInAgreements(language)}
            forgotPassword={{
              label: copy.forgotPassword,
              onClick: (email) => {
                // Stored together with the switch, so the reset form starts with this address.
                // Going back hands the same one to the sign-in form.
                setTypedEmail(email);
                props.onShowResetPassword(true);
              },
            }}
            onChangeRememberPassword={props.onChangeRememberPassword}
            onOpenExternal={props.onOpenExternal}
            onSubmit={props.onEmailSubmit}
          />
        )}
        {feedback && (authTab === 'api-key' || feedback.ok) && <ResultAlert {...feedback} />}
      </section>
    </>
  );
}
