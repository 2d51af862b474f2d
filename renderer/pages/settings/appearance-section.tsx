import { Card, CardRow } from '@renderer/components/cards/card';
import { Segmented } from '@renderer/components/controls/segmented';
import { textIn } from '@renderer/language/pick-text';
import type { DesktopPreferences, InterfaceLanguage, ThemePreference } from '@shared/preferences';
import { Button, Switch } from 'antd';
import { SectionHeading } from './section-heading';

interface AppearanceSectionProps {
  preferences: DesktopPreferences;
  goskConsent: boolean;
  goskSaving: boolean;
  onReopenOnboarding: () => void;
  onToggleGoskConsent: (enabled: boolean) => void;
  onUpdatePreferences: (patch: Partial<DesktopPreferences>) => void;
}

export function AppearanceSection({
  preferences: { language, theme },
  goskConsent,
  goskSaving,
  onReopenOnboarding,
  onToggleGoskConsent,
  onUpdatePreferences,
}: AppearanceSectionProps) {
  const text = textIn(language);
  const languageTitle = text('界面语言', 'Language');
  const themeTitle = text('外观主题', 'Theme');
  const analyticsTitle = text('匿名使用统计', 'Anonymous Usage Analytics');
  return (
    <>
      <SectionHeading title={text('外观与通用', 'Appearance & General')} />
      <Card>
        <CardRow
          title={languageTitle}
          actions={
            <Segmented<InterfaceLanguage>
              aria-label={languageTitle}
              options={[
                { value: 'zh-CN', label: '简体中文' },
                { value: 'en-US', label: 'English' },
              ]}
              value={language}
              onChange={(value) => onUpdatePreferences({ language: value })}
            />
          }
        />
        <CardRow
          title={themeTitle}
          actions={
            <Segmented<ThemePreference>
              aria-label={themeTitle}
              options={[
                { value: 'light', label: text('浅色', 'Light') },
                { value: 'dark', label: text('深色', 'Dark') },
                { value: 'system', label: text('跟随系统', 'System') },
              ]}
              value={theme}
              onChange={(value) => onUpdatePreferences({ theme: value })}
            />
          }
        />
        <CardRow
          title={analyticsTitle}
          note={text(
            '匿名记录功能使用频次，不采集账号、密钥、文件路径或对话内容',
            'Collects anonymous feature usage only; never accounts, keys, file paths, or prompts.',
          )}
          actions={
            <Switch
              size="small"
              aria-label={analyticsTitle}
              checked={goskConsent}
              loading={goskSaving}
              onChange={onToggleGoskConsent}
            />
          }
        />
        <CardRow
          title={text('引导向导', 'Onboarding Guide')}
          actions={<Button onClick={onReopenOnboarding}>{text('重新打开', 'Reopen')}</Button>}
        />
      </Card>
    </>
  );
}
