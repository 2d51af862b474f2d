import { KeyIcon, PersonIcon } from '@renderer/components/icons/line-icons';

interface AccountAvatarProps {
  name: string;
  isApiKey?: boolean;
  /** Nobody is connected. */
  muted?: boolean;
  compact?: boolean;
}

export function AccountAvatar({ name, isApiKey, muted, compact }: AccountAvatarProps) {
  return (
    <span
      className="kx-account-avatar"
      data-compact={compact}
      // The style sheet draws them: as text, they would be a second label of the button around the avatar.
      data-initials={muted ? undefined : initialsOf(name)}
      aria-hidden="true"
    >
      {muted && <PersonIcon size={compact ? 14 : 16} />}
      {isApiKey && (
        <span className="kx-account-avatar__key">
          <KeyIcon size={9} />
        </span>
      )}
    </span>
  );
}

function initialsOf(name: string): string {
  const [first, second = ''] = name.trim();
  return first ? first.toUpperCase() + second : 'KX';
}
