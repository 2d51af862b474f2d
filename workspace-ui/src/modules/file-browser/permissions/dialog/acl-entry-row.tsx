import { Dropdown } from '@ui-base/controls/dropdown/dropdown';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { Button } from '@ui-base/controls/primitives/button';
import { lineIcon } from '@ui-base/icons/line-art';
import { CheckIcon, ChevronDownIcon, SettingsIcon } from '@workspace-ui/icons/interface-icons';
import { type AclLevel, AclLevels } from '@workspace-ui/server/acl-report';
import type { ReactNode } from 'react';
import type { AclTexts } from '../acl-texts';
import { levelLabel } from '../level-texts';
import { isOfType, isSystemPrincipal, principalId } from './principals';

const GroupIcon = lineIcon(
  14,
  'M5.2 6.4a2 2 0 1 0 0-4 2 2 0 0 0 0 4M1.5 11.7a3.7 3.3 0 0 1 7.4 0M9.2 2.6a2 2 0 0 1 0 3.6m1.3 2.5a3.4 3.4 0 0 1 2 3',
);

interface AclEntryRowProps {
  /** Decides the avatar. */
  principal: string;
  name: string;
  badges?: (string | false)[];
  source?: string;
  /** The level, as a menu or as text. */
  children?: ReactNode;
}

export function AclEntryRow({ principal, name, badges = [], source, children }: AclEntryRowProps) {
  return (
    <li className="kx-file-browser-acl__entry">
      <AclPrincipalAvatar principal={principal} />
      <div className="kx-file-browser-acl__principal">
        <span title={name}>{name}</span>
        {badges.map((badge) => badge && <mark key={badge}>{badge}</mark>)}
        {source && <small>{source}</small>}
      </div>
      {children}
    </li>
  );
}

export function AclPrincipalAvatar({ principal }: { principal: string }) {
  const face = () => {
    if (isOfType(principal, 'group')) return <GroupIcon />;
    if (isSystemPrincipal(principal)) return <SettingsIcon width={14} height={14} />;
    const id = principalId(principal);
    return id === 'default' ? 'd' : [...id][0]?.toUpperCase();
  };
  return (
    <span className="kx-file-browser-acl__avatar" aria-hidden="true">
      {face()}
    </span>
  );
}

interface AclLevelMenuProps {
  principal: string;
  level: AclLevel;
  text: AclTexts;
  disabled?: boolean;
  onChoose(level: AclLevel): void;
  onRemove?(): void;
}

export function AclLevelMenu({ principal, level, text, disabled, onChoose, onRemove }: AclLevelMenuProps) {
  const label = levelLabel(level, text);
  // `aria-disabled` keeps the focus on the button while its change is being saved.
  const trigger = (
    <Button
      variant="text"
      size="small"
      className="kx-file-browser-acl__level"
      aria-label={`${principal}: ${label}`}
      aria-disabled={disabled || undefined}
    >
      {label}
      <ChevronDownIcon width={12} height={12} />
    </Button>
  );
  return (
    <Dropdown trigger={trigger} disabled={disabled} className="kx-file-browser-acl-menu">
      {AclLevels.map((option) => (
        <DropdownItem
          key={option}
          role="menuitemradio"
          aria-checked={option === level}
          onClick={() => onChoose(option)}
        >
          {levelLabel(option, text)}
          {option === level && <CheckIcon width={14} height={14} />}
        </DropdownItem>
      ))}
      {onRemove && <hr />}
      {onRemove && <DropdownItem onClick={onRemove}>{text.remove}</DropdownItem>}
    </Dropdown>
  );
}
