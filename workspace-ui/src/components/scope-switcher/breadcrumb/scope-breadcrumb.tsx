import './scope-breadcrumb.css';
import { classNames } from '@ui-base/text/class-names';
import { Fragment, type ReactNode, useState } from 'react';
import type { ScopeLevelConfig } from './scope-level';
import { ScopeLevelSelector, type ScopeLevelSelectorProps } from './scope-level-selector';

export type ScopeLevelId = 'library' | 'space' | 'user';

export interface ScopeBreadcrumbProps extends Partial<Record<ScopeLevelId, ScopeLevelConfig>> {
  /** Replaces the library level. */
  librarySelector?: ReactNode;
  variant?: 'plain' | 'pill';
  /** The open panel. Ignored unless `onPanelChange` is also given. */
  panel?: ScopeLevelId;
  onPanelChange?(panel: ScopeLevelId | undefined): void;
}

const LEVELS = [
  { id: 'library', look: 'library' },
  { id: 'space', look: 'account' },
  { id: 'user', look: 'user' },
] as const;

/** Library, space and user side by side, each with a panel to pick another. One panel is open at a time. */
export function ScopeBreadcrumb(props: ScopeBreadcrumbProps) {
  const { librarySelector, variant = 'plain', onPanelChange } = props;
  const [ownPanel, setOwnPanel] = useState<ScopeLevelId>();
  const panel = onPanelChange ? props.panel : ownPanel;

  const change = (id: ScopeLevelId, open: boolean) => {
    if (!open && id !== panel) return;
    // The previous panel closes without its own callback, so clear its search here.
    if (open && panel && panel !== id) props[panel]?.onKeywordChange('');
    const next = open ? id : undefined;
    setOwnPanel(next);
    onPanelChange?.(next);
  };

  const drawLevel = (id: ScopeLevelId, look: ScopeLevelSelectorProps['variant']) => {
    const level = props[id];
    if (id === 'library' && librarySelector) return librarySelector;
    if (!level) return null;
    const onOpenChange = (open: boolean) => {
      change(id, open);
      level.onOpenChange?.(open);
    };
    return <ScopeLevelSelector {...level} variant={look} isOpen={panel === id} onOpenChange={onOpenChange} />;
  };
  const shown = LEVELS.filter(({ id }) => props[id] || (id === 'library' && librarySelector));

  return (
    <div className={classNames('kx-scope-breadcrumb', variant === 'pill' && 'kx-scope-breadcrumb--pill')}>
      {shown.map(({ id, look }, i) => (
        <Fragment key={id}>
          {i > 0 && (
            <span className="kx-scope-breadcrumb__divider" aria-hidden="true">
              /
            </span>
          )}
          {drawLevel(id, look)}
        </Fragment>
      ))}
    </div>
  );
}
