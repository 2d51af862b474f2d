/*
 * Renders the switch for saving the password, with a tooltip and a line of text that explain it.
 * The parent owns the choice. Whether encryption is available overrides that choice in what is
 * shown, without reporting a change to the parent.
 */
import { InfoIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Switch } from 'antd';
import { useId } from 'react';

interface RememberPasswordSwitchProps {
  language: InterfaceLanguage;
  checked: boolean;
  disabled?: boolean;
  /** Without encryption, no password can be saved. */
  encryptionAvailable: boolean;
  onChange: (checked: boolean) => void;
}

export function RememberPasswordSwitch({
  language,
  checked,
  disabled = false,
  encryptionAvailable,
  onChange,
}: RememberPasswordSwitchProps) {
  // Ties the label to the switch, so that clicking the text toggles it too.
  const id = useId();
  const text = textIn(language);
  // A remembered choice of true still shows as off without encryption, so the switch doesn't
  // promise a saved password. The line about local storage depends on this value too.
  const isOn = encryptionAvailable && checked;
  // Either reason is enough, so the end of loading doesn't enable the switch where encryption is
  // missing.
  const isDisabled = disabled || !encryptionAvailable;
  // Used as the tooltip and as the info button's accessible name, because the icon itself is
  // hidden from screen readers.
  const explanation = encryptionAvailable
    ? text(
        '开启后密码仅在本机加密保存，会话过期时自动重登，可随时在「设置 → 账号与连接」中清除；关闭则过期后需手动重新登录。',
        'Saves your password encrypted on this device for automatic re-login after session expiry. Clear anytime in Settings → Accounts & Connections.',
      )
    : text(
        '当前环境无法初始化本地加密密钥，暂不支持自动重登。',
        'Local encryption key is unavailable; automatic re-login is disabled.',
      );
  return (
    <div className="kx-remember" data-field="email-remember-password">
      <div>
        <Switch id={id} size="small" checked={isOn} disabled={isDisabled} onChange={onChange} />
        <label htmlFor={id} data-disabled={isDisabled || undefined}>
          {text('过期自动登录', 'Auto re-login')}
        </label>
        <Tooltip content={explanation}>
          <button type="button" aria-label={explanation}>
            <InfoIcon size={14} />
          </button>
        </Tooltip>
      </div>
      {isOn && (
        <p>
          {text(
            '密码仅在本机加密保存，可随时在「设置 → 账号与连接」中清除。',
            'Saved encrypted on this device only. Clear anytime in Settings → Accounts & Connections.',
          )}
        </p>
      )}
      {!encryptionAvailable && (
        <p data-warning>
          {text(
            '当前环境无法初始化本地加密密钥，暂不支持保存密码。',
            'Local encryption key is unavailable; saving passwords is disabled.',
          )}
        </p>
      )}
    </div>
  );
}
