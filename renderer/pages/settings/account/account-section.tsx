import { activeRemoteMachine } from '@renderer/components/machines/machine-entry';
import { HAS_HOSTED_SERVICE } from '@renderer/connections/service-url';
import { textIn } from '@renderer/language/pick-text';
import { Button } from 'antd';
import { SectionHeading } from '../section-heading';
import { apiKeyForm, emailForm, NO_FORM } from './account-form';
import { ApiKeyForm } from './api-key-form';
import { ConnectionsList } from './connections-list';
import { DetectedConfigCard } from './detected-config-card';
import { EmailCard } from './email-card';
import { type AccountSectionProps, useAccount } from './use-account';

/** Lists the saved connections, with forms to add one. */
export function AccountSection(props: AccountSectionProps) {
  const { language, credentialsState, machinesState, snapshot } = props;
  const account = useAccount(props);
  const { form, formButtons } = account;
  const text = textIn(language);
  const activeMachine = activeRemoteMachine(machinesState);

  return (
    <>
      <SectionHeading
        title={text('账号与连接', 'Accounts & Connections')}
        actions={
          <>
            {HAS_HOSTED_SERVICE && (
              <Button
                aria-expanded={form.mode === 'email'}
                data-action="settings-toggle-email"
                onClick={() => account.open(form.mode === 'email' ? NO_FORM : emailForm())}
              >
                {text('+ 邮箱登录', '+ Email Sign In')}
              </Button>
            )}
            <Button
              type={form.mode === 'none' ? 'primary' : 'default'}
              aria-expanded={form.mode === 'api-key'}
              data-action="settings-toggle-apikey"
              onClick={() => account.open(form.mode === 'api-key' ? NO_FORM : apiKeyForm())}
            >
              {text('+ 添加 API Key', '+ Add API Key')}
            </Button>
          </>
        }
      />
      {form.mode === 'email' && (
        <EmailCard
          key={form.email}
          {...form}
          language={language}
          loading={formButtons.isBusy('form')}
          error={account.error}
          resetSent={account.resetSent}
          encryptionAvailable={credentialsState.encryptionAvailable}
          onCancel={() => account.open(NO_FORM)}
          onChange={(change) => account.onChangeForm({ ...form, ...change })}
          onShowReset={(isResetting) => account.open({ ...form, isResetting })}
          onOpenExternal={props.onOpenExternal}
          onResetSubmit={account.onResetSubmit}
          onSubmit={account.onEmailSubmit}
        />
      )}
      {form.mode === 'api-key' && (
        <ApiKeyForm
          key={form.editingProfile?.id}
          {...form}
          language={language}
          buttons={formButtons}
          onCancel={() => account.open(NO_FORM)}
          onChange={(change) => account.onChangeForm({ ...form, ...change })}
          onSave={() => account.onSave(form)}
          onTest={() => account.onTest(form)}
        />
      )}
      <ConnectionsList
        {...account}
        {...{ language, credentialsState, snapshot }}
        activeRemoteName={activeMachine?.name}
      />
      {credentialsState.detectedLocalConfig && (
        <DetectedConfigCard
          config={credentialsState.detectedLocalConfig}
          profiles={credentialsState.profiles}
          language={language}
          button={formButtons.button('form', 'import')}
          onImportLocal={account.onImportLocal}
        />
      )}
    </>
  );
}
