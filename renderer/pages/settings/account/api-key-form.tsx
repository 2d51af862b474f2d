import type { BusyButtons } from '@renderer/components/actions/use-busy-buttons';
import { Card } from '@renderer/components/cards/card';
import { takesFocus } from '@renderer/components/cards/takes-focus';
import { ApiKeyFields } from '@renderer/components/connection-forms/api-key-fields';
import { formatConnectionLabel } from '@renderer/connections/connection-label';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { useCloseQuestion } from '@ui-base/state/use-close-question';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { Button, Input } from 'antd';
import { useId } from 'react';
import type { ApiKeyValues } from './account-form';
import type { AccountAction } from './use-account';

interface ApiKeyFormProps extends ApiKeyValues {
  language: InterfaceLanguage;
  buttons: BusyButtons<AccountAction>;
  onCancel: () => void;
  onChange: (change: Partial<ApiKeyValues>) => void;
  onSave: () => void;
  onTest: () => void;
}

/** The form for a new connection, or for replacing the key of a saved one. */
export function ApiKeyForm({
  language,
  buttons,
  editingProfile,
  name,
  baseUrl,
  apiKey,
  ...form
}: ApiKeyFormProps) {
  const nameId = useId();
  useCloseQuestion(apiKey !== '');
  const text = textIn(language);
  const label = editingProfile && formatConnectionLabel(editingProfile, language);
  const purpose = !editingProfile
    ? text(
        '填写服务地址与 API Key，验证通过后自动保存并连接',
        'Enter your server URL and API Key to verify and save this connection',
      )
    : editingProfile.legacyKeychain
      ? text(
          '该连接为旧版系统钥匙串加密保存的凭据，新版已停用钥匙串读取。重新输入 API Key 并验证后将原位迁移为本地加密存储。',
          'This connection was encrypted with legacy OS Keychain. Re-enter its API Key to migrate it in place to local encrypted storage.',
        )
      : !editingProfile.needsKeyUpdate
        ? text(
            '输入同一用户的新 Key，验证后原位替换；草稿、自动同步目录和同步记录都会保留',
            "Enter the same user's new key to replace the old one. Drafts, watched folders and sync records stay.",
          )
        : text(
            '原保存的加密 API Key 无法解密，请重新输入并验证以恢复连接',
            'The stored API Key cannot be decrypted. Re-enter and verify it to restore this connection.',
          );
  return (
    <Card
      ref={takesFocus}
      data-section="settings-apikey-form"
      title={
        label
          ? text(`更新 API Key（${label}）`, `Update API Key (${label})`)
          : text('添加 API Key / 自托管服务', 'Add API Key / Self-hosted Server')
      }
      note={purpose}
    >
      <form
        className="kx-connection-form"
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          if (!buttons.isBusy('form')) form.onSave();
        }}
      >
        <div>
          <ApiKeyFields
            language={language}
            page="settings"
            baseUrl={baseUrl}
            apiKey={apiKey}
            onChangeBaseUrl={(value) => form.onChange({ baseUrl: value })}
            onChangeApiKey={(value) => form.onChange({ apiKey: value })}
          />
          <FormField id={nameId} label={text('配置名称（可选）', 'Profile Name (optional)')}>
            {(control) => (
              <Input
                {...control}
                value={name}
                placeholder={text('例如：个人自建服务', 'e.g., Personal Self-hosted')}
                data-field="settings-profile-name"
                onChange={(event) => form.onChange({ name: event.target.value })}
              />
            )}
          </FormField>
        </div>
        <div className="kx-form-actions">
          <Button type="text" onClick={form.onCancel}>
            {buttons.isBusy('form') ? text('关闭', 'Close') : text('取消', 'Cancel')}
          </Button>
          <Button
            {...buttons.button('form', 'test')}
            data-action="settings-test-connection"
            onClick={form.onTest}
          >
            {text('测试连接', 'Test Connection')}
          </Button>
          <Button
            type="primary"
            htmlType="submit"
            {...buttons.button('form', 'save')}
            data-action="settings-save-apikey"
          >
            {editingProfile ? text('更新并连接', 'Update & Connect') : text('验证并保存', 'Verify & Save')}
          </Button>
        </div>
      </form>
    </Card>
  );
}
