import './place.css';
import { ActivityIcon, AgentIcon, SettingsIcon, WorkspaceIcon } from '@renderer/components/icons/line-icons';
import type { AppCopy } from '@renderer/language/app-copy';
import type { AppRoute } from '@renderer/state/app-state';
import type { InterfaceLanguage } from '@shared/preferences';
import type { ReactNode } from 'react';

export interface NavigationRailProps {
  activeRoute: AppRoute;
  onSelectRoute: (route: AppRoute) => void;
  copy: AppCopy;
  language: InterfaceLanguage;
  hasActivity: boolean;
  /** Rendered above the settings entry. */
  updatePrompt: ReactNode;
}

export function NavigationRail({
  activeRoute,
  onSelectRoute,
  copy,
  language,
  hasActivity,
  updatePrompt,
}: NavigationRailProps) {
  const item = (route: AppRoute, icon: ReactNode, label: string, name = label) => (
    <button
      type="button"
      className="kx-place"
      data-nav={route}
      aria-current={route === activeRoute ? 'page' : undefined}
      aria-label={name}
      onClick={() => onSelectRoute(route)}
    >
      {icon}
      {label}
    </button>
  );
  return (
    <div className="kx-rail" data-rail="main" data-lang={language}>
      <nav aria-label="Main navigation">
        {item('workspace', <WorkspaceIcon />, copy.navWorkspace)}
        {item(
          'activity',
          <span className="kx-rail__icon" data-live={hasActivity || undefined}>
            <ActivityIcon />
          </span>,
          copy.navActivity,
        )}
        {item('agents', <AgentIcon />, copy.navAgents, copy.navAgentsTitle)}
      </nav>
      <div>
        {updatePrompt}
        {item('settings', <SettingsIcon />, copy.navSettings)}
      </div>
    </div>
  );
}
