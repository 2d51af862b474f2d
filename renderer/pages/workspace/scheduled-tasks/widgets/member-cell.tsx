/*
 * Shows a member's avatar and name in a table cell, with the full name as the title. The help
 * button needs both isExecutor and the exact name "system", so an ordinary member column never
 * explains a user who happens to have that name.
 */
import './cells.css';
import { HelpIcon } from '@renderer/components/icons/line-icons';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { UserAvatar } from '@workspace-ui/components/user-avatar/user-avatar';
import { useTranslate } from '../frame/text-contexts';

interface MemberCellProps {
  name: string | undefined;
  /** Explains the built-in user "system", which runs team tasks. */
  isExecutor?: boolean;
}

export function MemberCell({ name, isExecutor = false }: MemberCellProps) {
  const { t } = useTranslate();
  const member = name?.trim();
  // A missing name and one of blanks only both end here, because the name is trimmed first.
  if (!member) return '-';
  return (
    <span className="kx-compile-cell">
      <UserAvatar name={member} />
      <span className="kx-compile-text" title={member}>
        {member}
      </span>
      {isExecutor && member === 'system' && (
        <Tooltip
          content={t(
            'global_member_description',
            {},
            '此成员为系统预置用户，用于可读取团队成员的目录，生成团队经验',
          )}
        >
          <button type="button" aria-label={t('global_member_help', {}, 'Global 成员说明')}>
            <HelpIcon size={14} />
          </button>
        </Tooltip>
      )}
    </span>
  );
}
