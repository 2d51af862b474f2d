import type { ProfileSummary } from '@shared/connections';

const GENERIC_PROFILE_NAMES = [
  '本机 kxcli.conf 配置',
  'Quorindale Helper 配置',
  '本机 Quorindale',
  'Grastow托管 API Key',
];

/** Whether a name was generated automatically, in which case the URL is more informative. */
export function isGenericProfileName(name = '', accountId = '', userId = ''): boolean {
  const text = name.trim();
  return (
    !text ||
    GENERIC_PROFILE_NAMES.includes(text) ||
    text.endsWith(' · kxcli.conf') ||
    /^自托管服务\s*\(.+\)$/.test(text) ||
    Boolean(accountId && userId && text === `${accountId}/${userId}`)
  );
}

export const accountKeyOf = ({ accountId }: Pick<ProfileSummary, 'accountId'>): string =>
  accountId?.trim() || 'default';

export const userKeyOf = ({ userId }: Pick<ProfileSummary, 'userId'>): string => userId?.trim() || 'default';
