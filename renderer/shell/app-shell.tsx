import './app-shell.css';
import { ProductLogo } from '@renderer/components/icons/product-logo';
import type { UpdaterState } from '@shared/desktop-kit-types';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { type ReactNode, useState } from 'react';
import { NavigationRail, type NavigationRailProps } from './navigation-rail';
import { TopbarHostContext } from './topbar-slot';
import { UpdaterPrompt } from './updater-prompt';

export interface AppShellProps extends Omit<NavigationRailProps, 'updatePrompt'> {
  platform: string;
  updaterState: UpdaterState;
  onDownloadUpdate: () => Promise<void>;
  onInstallUpdate: () => Promise<void>;
  children: ReactNode;
}

/** The frame around the pages: the shared top bar and the navigation. */
export function AppShell({
  platform,
  updaterState,
  onDownloadUpdate,
  onInstallUpdate,
  children,
  ...navigation
}: AppShellProps) {
  const [topbarHost, setTopbarHost] = useState<HTMLElement | null>(null);
  // On macOS, the window's own buttons occupy this corner.
  const isMac = platform === 'darwin';
  const { language } = navigation;
  return (
    <TopbarHostContext value={topbarHost}>
      <div className="kx-shell" data-app-shell="unified" data-platform={platform} data-lang={language}>
        <header className="kx-shell__topbar" data-drag-region="shell-topbar">
          <div className="kx-shell__corner" aria-hidden={isMac || undefined}>
            {!isMac && <Brand place="corner" />}
          </div>
          {isMac && <Brand place="inline" />}
          <div className="kx-shell__host" data-shell-topbar-host="true" ref={setTopbarHost} />
        </header>
        <NavigationRail
          {...navigation}
          updatePrompt={
            <UpdaterPrompt
              variant="rail"
              {...{ language, updaterState, onDownloadUpdate, onInstallUpdate }}
            />
          }
        />
        <main className="kx-shell__canvas" data-shell-canvas="true">
          {children}
        </main>
      </div>
    </TopbarHostContext>
  );
}

function Brand({ place }: { place: 'corner' | 'inline' }) {
  const isCorner = place === 'corner';
  return (
    <Tooltip content="Quorindale" placement={isCorner ? 'right' : 'bottom'}>
      <span className="kx-shell__brand" data-shell-brand={place}>
        <ProductLogo size={isCorner ? 19 : 17} color="var(--kx-shell-text-1)" />
      </span>
    </Tooltip>
  );
}
