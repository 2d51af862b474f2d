import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tag } from 'antd';

export const TARGET_SCOPES = ['shared', 'personal'] as const;

export type TargetScope = (typeof TARGET_SCOPES)[number];

export const scopeLabel = (scope: TargetScope, language: InterfaceLanguage): string =>
  scope === 'shared' ? pickText(language, '共享目录', 'Shared') : pickText(language, '个人目录', 'Personal');

export const ScopeTag = ({ scope, language }: { scope: TargetScope; language: InterfaceLanguage }) => (
  <Tag color={scope === 'shared' ? 'blue' : 'green'}>{scopeLabel(scope, language)}</Tag>
);
