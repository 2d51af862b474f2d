/*
 * Renders one saved connection as a row button with an avatar, the name and its tags, a detail
 * line, and a spinner or check mark at the end. The row keeps no state: the active mark comes from
 * the model, and a click goes up through onChoose. While switchingId is set the row ignores
 * clicks, whichever profile is the target, but only the row of that profile shows the spinner.
 */
import { CheckIcon } from '@renderer/components/icons/line-icons';
import type { ConnectionRowModel } from '@renderer/connections/connection-row-model';
import { textIn } from '@renderer/language/pick-text';
import type { ProfileSummary } from '@shared/connections';
import { LOCAL_MACHINE_ID } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { Tag } from 'antd';
import { AccountAvatar } from './account-avatar';
import { workbenchLine } from './account-summary';

interface ConnectionChoiceProps {
  profile: ProfileSummary;
  model: ConnectionRowModel;
  /** The profile that is being switched to, if any. */
  switchingId: string | undefined;
  language: InterfaceLanguage;
  onChoose(): void;
}

/** A saved connection in the account menu. */
export function ConnectionChoice({ profile, model, switchingId, language, onChoose }: ConnectionChoiceProps) {
  const text = textIn(language);
  // Without a machineId the row gets neither the local nor the SSH tag. A remote machine without a
  // name is shown by its ID.
  const { id, kind, machineId, machineName } = profile;
  // The other kinds show their base URL, and their avatar prefers the user ID. A user ID of blanks
  // trims to nothing, so the avatar falls back to the display name.
  const isEmail = kind === 'email';
  const detail = isEmail ? workbenchLine(model.library, language) : profile.baseUrl;
  return (
    <button
      type="button"
      className="kx-account-row"
      aria-current={model.isActive}
      // A disabled button would drop the keyboard focus.
      aria-disabled={switchingId !== undefined}
      data-switcher-connection-id={id}
      data-switcher-connection-kind={kind}
      onClick={switchingId ? undefined : onChoose}
    >
      <AccountAvatar
        compact
        name={(!isEmail && profile.userId?.trim()) || model.displayName}
        isApiKey={!isEmail}
      />
      <span className="kx-account-row__lines">
        <span className="kx-account-row__title">
          <span title={model.displayName}>{model.displayName}</span>
          {machineId === LOCAL_MACHINE_ID && <Tag>{text('本机', 'Local')}</Tag>}
          {machineId && machineId !== LOCAL_MACHINE_ID && (
            <Tag color="blue">{`SSH · ${machineName || machineId}`}</Tag>
          )}
          {isEmail && profile.sessionExpired && <Tag color="volcano">{text('已过期', 'Expired')}</Tag>}
          {model.need === 'key' && <Tag color="volcano">{text('需重填 Key', 'Key required')}</Tag>}
        </span>
        <small title={detail}>{detail}</small>
      </span>
      {switchingId === id ? <LoadingIcon /> : model.isActive && <CheckIcon size={14} />}
    </button>
  );
}
