import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';

export type SettingsSectionId = 'account' | 'remote' | 'appearance' | 'about';

export interface SettingsSection {
  id: SettingsSectionId;
  label: string;
}

export const settingsSections = (language: InterfaceLanguage): SettingsSection[] => [
  { id: 'account', label: pickText(language, '账号与连接', 'Accounts & Connections') },
  { id: 'remote', label: pickText(language, '远端机器 (SSH)', 'Remote Machines (SSH)') },
  { id: 'appearance', label: pickText(language, '外观与通用', 'Appearance & General') },
  { id: 'about', label: pickText(language, '关于与更新', 'About & Updates') },
];
