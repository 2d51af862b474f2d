/*
 * Joins a level's trigger button with the popover that holds its panel. Opening and closing pass
 * through one function, which updates the component's own state, tells the host and clears the
 * search. Choosing an option or the manage action closes the panel too.
 */
import { Popover } from '@ui-base/controls/floating/popover';
import { useRef, useState } from 'react';
import type { ScopeLevelConfig } from './scope-level';
import { ScopeLevelPanel } from './scope-level-panel';
import { SelectorTrigger } from './selector-trigger';

export interface ScopeLevelSelectorProps extends ScopeLevelConfig {
  variant?: 'library' | 'account' | 'user';
}

export function ScopeLevelSelector({ variant = 'account', ...level }: ScopeLevelSelectorProps) {
  const { title, value, label = value, isDisabled = false } = level;
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOwnOpen, setOwnOpen] = useState(false);
  // The host's setting wins if it is given, and the own state counts only without it. A disabled
  // level is closed either way.
  const isOpen = !isDisabled && (level.isOpen ?? isOwnOpen);

  const change = (open: boolean) => {
    if (isDisabled) return;
    setOwnOpen(open);
    level.onOpenChange?.(open);
    // A panel that the host closes through its own setting doesn't pass here, so the host must
    // clear that search itself.
    if (!open) level.onKeywordChange('');
  };
  const close = () => {
    // Moves the focus out of the panel before it closes, so that a keyboard user continues from
    // the trigger.
    trigger.current?.focus();
    change(false);
  };

  return (
    <Popover
      trigger="click"
      ariaLabel={title}
      placement="bottom"
      alignment="start"
      open={isOpen}
      onOpenChange={change}
      disabled={isDisabled}
      className={`kx-scope-level__popover kx-scope-level__popover--${variant === 'user' ? 'user' : 'account'}`}
      content={
        <ScopeLevelPanel
          {...level}
          onSelect={(chosen) => {
            level.onSelect(chosen);
            close();
          }}
          onManage={
            level.onManage &&
            (() => {
              // Closing moves the focus to the trigger, so it comes first and the manage action
              // can still move the focus elsewhere.
              close();
              level.onManage?.();
            })
          }
        />
      }
    >
      <SelectorTrigger
        ref={trigger}
        icon={level.icon}
        label={label}
        suffix={level.suffix}
        ariaLabel={`${title} ${label}`}
        isDisabled={isDisabled}
        isOpen={isOpen}
      />
    </Popover>
  );
}
