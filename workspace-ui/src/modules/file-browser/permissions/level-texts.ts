import type { AclLevel } from '@workspace-ui/server/acl-report';
import type { AclTexts } from './acl-texts';

export const levelLabel = (level: AclLevel, text: AclTexts): string =>
  level === 'manage' ? text.manageLevel : text[level];

export const levelDescription = (level: AclLevel, text: AclTexts): string => text[`${level}Description`];
