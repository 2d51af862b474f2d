import { Card } from '@renderer/components/cards/card';
import { takesFocus } from '@renderer/components/cards/takes-focus';
import { signInAgreements } from '@renderer/components/connection-forms/agreements';
import { EmailLoginForm } from '@renderer/components/connection-forms/email-login-form';
import {
  PasswordResetRequestForm,
  type ResetSentNotice,
} from '@renderer/components/connection-forms/password-reset-request-form';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { useState } from 'react';
import type { EmailValues } from './account-form';

interface EmailCardProps extends EmailValues {
  language: InterfaceLanguage;
  loading: boolean;
  error: string | undefined;
  resetSent: ResetSentNotice | undefined;
  encryptionAvailable: boolean;
  onCancel: () => void;
  onChange: (change: Partial<EmailValues>) => void;
  onOpenExternal: (url: string) => void;
  onResetSubmit: (email: string) => void;
  onShowReset: (show: boolean) => void;
  onSubmit: (email: string, password: string, rememberPassword: boolean) => void;
}

/** Signs in to the hosted service, for the first time or again. */
export function EmailCard({ language, loading, error, email, rememberPassword, ...card }: EmailCardProps) {
  const text = textIn(language);
  const isAgain = email !== '';
  const [typedEmail, setTypedEmail] = useState('');
  const shared = { language, loading, error, layout: 'settings' } as const;
  return (
    <Card
      ref={takesFocus}
      data-section="settings-email-login"
      title={
        isAgain ? text(`重新登录（${email}）`, `Sign in again (${email})`) : text('邮箱登录', 'Email Sign In')
      }
      note={
        isAgain
          ? text(
              '重新验证后将恢复云端工作台连接',
              'Re-authenticate to restore your Cloud Workbench connection',
            )
          : text(
              '使用 Quorindale 邮箱账号登录云端工作台',
              'Sign in with your Quorindale email account to connect to Cloud Workbench',
            )
      }
    >
      {card.isResetting ? (
        <PasswordResetRequestForm
          {...shared}
          defaultEmail={typedEmail || email}
          sentMessage={card.resetSent}
          onBack={() => card.onShowReset(false)}
          onSubmit={(input) => card.onResetSubmit(input.email)}
        />
      ) : (
        <EmailLoginForm
          {...shared}
          defaultEmail={email || typedEmail}
          implicitAgreement={isAgain}
          submitLabel={isAgain ? text('重新登录', 'Sign In Again') : text('登录', 'Sign In')}
          rememberPassword={rememberPassword}
          encryptionAvailable={card.encryptionAvailable}
          agreements={signInAgreements(language)}
          forgotPassword={{
            label: text('忘记密码？', 'Forgot password?'),
            onClick: (typed) => {
              setTypedEmail(typed);
              card.onShowReset(true);
            },
          }}
          onChangeRememberPassword={(remember) => card.onChange({ rememberPassword: remember })}
          onCancel={card.onCancel}
          onOpenExternal={card.onOpenExternal}
          onSubmit={(input) => card.onSubmit(input.email, input.password, rememberPassword)}
        />
      )}
    </Card>
  );
}
