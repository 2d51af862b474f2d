import '@renderer/shell/place.css';
import './onboarding-sidebar.css';
import { Segmented } from '@renderer/components/controls/segmented';
import { ProductWordmark } from '@renderer/components/icons/product-logo';
import type { AppCopy } from '@renderer/language/app-copy';
import { textIn } from '@renderer/language/pick-text';
import { UpdaterPrompt, type UpdaterPromptProps } from '@renderer/shell/updater-prompt';
import type { DesktopPreferences, InterfaceLanguage, ThemePreference } from '@shared/preferences';
import type { OnboardingStep } from './onboarding-step';

interface OnboardingSidebarProps extends Omit<UpdaterPromptProps, 'variant' | 'language'> {
  copy: AppCopy;
  currentVersion: string;
  connected: boolean;
  platform: string;
  /** The active machine, if it isn't the local one. */
  remoteName: string | undefined;
  preferences: DesktopPreferences;
  step: OnboardingStep;
  onSelectStep: (step: OnboardingStep) => void;
  onUpdatePreferences: (patch: Partial<DesktopPreferences>) => void;
}

export function OnboardingSidebar({
  copy,
  currentVersion,
  connected,
  platform,
  remoteName,
  preferences: { language, theme },
  step: current,
  onSelectStep,
  onUpdatePreferences,
  ...updates
}: OnboardingSidebarProps) {
  const text = textIn(language);
  const languageLabel = text('语言', 'Language');
  const themeLabel = text('外观', 'Theme');
  const item = (
    step: OnboardingStep,
    title: string,
    description: string,
    isDone = false,
    disabled = false,
  ) => {
    const isCurrent = step === current;
    return (
      <button
        type="button"
        className="kx-place kx-onboarding-item"
        disabled={disabled}
        aria-current={isCurrent ? 'step' : undefined}
        data-done={isDone || undefined}
        onClick={() => onSelectStep(step)}
      >
        <span className="kx-onboarding-item__number">{isDone && !isCurrent ? '✓' : step}</span>
        {title}
        <small>{description}</small>
      </button>
    );
  };

  return (
    <aside className="kx-onboarding-sidebar" data-platform={platform}>
      <header>
        <ProductWordmark height={24} />
      </header>
      <nav>
        {item(1, copy.step2Title, copy.step2Desc, connected)}
        {item(
          2,
          remoteName
            ? text(`接入 ${remoteName} 的 Agent`, `Connect Agents on ${remoteName}`)
            : copy.step3Title,
          copy.step3Desc,
          current > 2,
        )}
        {item(
          3,
          text('导入本地记忆', 'Import Local Memories'),
          text('一次性导入已有记忆（可选）', 'Import memories (optional)'),
          false,
          !connected,
        )}
      </nav>
      <div>
        <div className="kx-onboarding-preference">
          {languageLabel}
          <Segmented<InterfaceLanguage>
            size="small"
            aria-label={languageLabel}
            options={[
              { value: 'zh-CN', label: '中文' },
              { value: 'en-US', label: 'EN' },
            ]}
            value={language}
            onChange={(value) => onUpdatePreferences({ language: value })}
          />
        </div>
        <div className="kx-onboarding-preference">
          {themeLabel}
          <Segmented<ThemePreference>
            size="small"
            aria-label={themeLabel}
            options={[
              { value: 'light', label: text('浅色', 'Light') },
              { value: 'dark', label: text('深色', 'Dark') },
              { value: 'system', label: text('系统', 'System') },
            ]}
            value={theme}
            onChange={(value) => onUpdatePreferences({ theme: value })}
          />
        </div>
      </div>
      <UpdaterPrompt variant="sidebar" language={language} {...updates} />
      <footer>Quorindale Desktop {currentVersion && <span>v{currentVersion}</span>}</footer>
    </aside>
  );
}
