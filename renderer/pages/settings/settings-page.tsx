import '@renderer/shell/place.css';
import './settings-page.css';
import { useNotices } from '@renderer/components/actions/notices';
import { pickText } from '@renderer/language/pick-text';
import type { SettingsPageProps } from '@renderer/pages/page-props';
import { TopbarSlot } from '@renderer/shell/topbar-slot';
import { type ReactNode, useEffect, useState } from 'react';
import { AboutSection } from './about/about-section';
import { AccountSection } from './account/account-section';
import { AppearanceSection } from './appearance-section';
import { RemoteMachinesSection } from './machines/remote-machines-section';
import { type SettingsSectionId, settingsSections } from './settings-sections';
import { useAnalyticsConsent } from './use-analytics-consent';

export function SettingsPage(props: SettingsPageProps) {
  const { active, preferences, initialSection, initialRelogin, onConsumeInitialSection } = props;
  const { language } = preferences;
  const [sectionId, setSectionId] = useState<SettingsSectionId>(initialSection ?? 'account');
  const { notify, notifyFailure } = useNotices();
  const consent = useAnalyticsConsent();

  useEffect(() => {
    if (!initialSection) return;
    setSectionId(initialSection);
    onConsumeInitialSection();
  }, [initialSection, onConsumeInitialSection]);
  // The account section opens its form for the request, and consumes it.
  if (initialRelogin && sectionId !== 'account') setSectionId('account');

  const shared = {
    language,
    onNotify: notify,
    onOpenExternal: (url: string) => notifyFailure(props.onOpenExternal(url)),
  };
  const panel = (id: SettingsSectionId, section: ReactNode) => (
    <div className="kx-settings__main" hidden={id !== sectionId}>
      <div>{section}</div>
    </div>
  );
  return (
    <>
      <TopbarSlot active={active} dragRegion="settings-topbar">
        <b className="kx-settings__title">{pickText(language, '设置', 'Settings')}</b>
        <span className="kx-settings__subtitle">
          {pickText(
            language,
            '账号连接、远端机器、外观与更新',
            'Connections, remote machines, appearance & updates',
          )}
        </span>
      </TopbarSlot>
      <div className="kx-settings">
        <nav>
          {settingsSections(language).map(({ id, label }) => (
            <button
              key={id}
              type="button"
              className="kx-place"
              data-settings-tab={id}
              aria-current={id === sectionId || undefined}
              onClick={() => setSectionId(id)}
            >
              {label}
            </button>
          ))}
        </nav>
        {/* The sections with forms stay mounted, which keeps what was typed. */}
        {panel('account', <AccountSection {...props} {...shared} />)}
        {panel('remote', <RemoteMachinesSection {...props} {...shared} />)}
        {sectionId === 'appearance' &&
          panel(
            'appearance',
            <AppearanceSection
              {...consent}
              preferences={preferences}
              onReopenOnboarding={props.onReopenOnboarding}
              onUpdatePreferences={(patch) => notifyFailure(props.onUpdatePreferences(patch))}
            />,
          )}
        {sectionId === 'about' && panel('about', <AboutSection {...props} {...shared} />)}
      </div>
    </>
  );
}
