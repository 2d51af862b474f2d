import { textIn } from '@renderer/language/pick-text';
import { FieldRow } from '../import-frame';
import { type FormSectionProps, ModeField, TextField } from './form-fields';

export function MerrowOptions({ values: { merrow, watchEnabled }, language, onChange }: FormSectionProps) {
  const text = textIn(language);
  const change = (changes: Partial<typeof merrow>) => onChange({ merrow: { ...merrow, ...changes } });
  return (
    <>
      <ModeField
        label={text('Merrow访问方式', 'Merrow Access Mode')}
        value={merrow.authMode}
        options={[
          { value: 'app', label: text('服务端应用凭证', 'Server App Credentials') },
          { value: 'user', label: text('用户授权令牌', 'User Token') },
        ]}
        onChange={(authMode) => change({ authMode })}
      />
      {merrow.authMode === 'user' && (
        <FieldRow>
          <TextField
            isSecret
            label={text('访问令牌', 'Access Token')}
            placeholder="user-…"
            value={merrow.accessToken}
            onChange={(accessToken) => change({ accessToken })}
          />
          {watchEnabled && (
            <TextField
              isSecret
              label={text('刷新令牌（定时同步用）', 'Refresh Token (for Watch)')}
              placeholder="refresh-…"
              value={merrow.refreshToken}
              onChange={(refreshToken) => change({ refreshToken })}
            />
          )}
        </FieldRow>
      )}
    </>
  );
}
