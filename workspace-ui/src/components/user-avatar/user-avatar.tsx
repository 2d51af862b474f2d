import './user-avatar.css';
import { SettingsIcon } from '@workspace-ui/icons/interface-icons';

/** A round avatar with a name's first two characters. Decorative: show the name beside it. */
export function UserAvatar({ name, compact = false }: { name: string; compact?: boolean }) {
  const trimmed = name.trim();
  const [first, second = ''] = trimmed;
  if (!first) return null;
  const isSystem = trimmed === 'system';
  return (
    <span
      className={isSystem ? 'kx-user-avatar kx-user-avatar--system' : 'kx-user-avatar'}
      data-compact={compact || undefined}
      aria-hidden="true"
    >
      {isSystem ? (
        <SettingsIcon className="kx-user-avatar__icon" />
      ) : (
        <span className="kx-user-avatar__initials">{first.toUpperCase() + second}</span>
      )}
    </span>
  );
}
