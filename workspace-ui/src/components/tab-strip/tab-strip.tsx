/*
 * Draws a row of tabs whose selection belongs to the parent: the strip reports clicks through
 * onChange and shows whatever activeKey says. After each change of selection it reads the selected
 * tab's position from the DOM to place the indicator. Arrow keys, Home and End move focus among
 * the enabled tabs and, unless manual is set, also click the tab they reach.
 */
import './tab-strip.css';
import { SteadyText } from '@ui-base/controls/primitives/steady-text';
import { classNames } from '@ui-base/text/class-names';
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';

export interface TabStripItem<Key extends string> {
  /**
   * Must be unique within the strip, since it serves as the React key and as part of the element
   * id.
   */
  key: Key;
  label: string;
  /** Drawn after the label. */
  badge?: ReactNode;
  /** The id of the panel that the tab controls. */
  panelId?: string;
  disabled?: boolean;
  className?: string;
}

export interface TabStripProps<Key extends string> {
  /** Each tab's element id is this, a hyphen and the tab's key. */
  id: string;
  label: string;
  items: readonly TabStripItem<Key>[];
  activeKey: Key;
  /** The arrow keys only move the focus. */
  manual?: boolean;
  className?: string;
  tabClassName?: string;
  indicatorClassName?: string;
  /**
   * Also called when the tab that is already active is clicked.
   */
  onChange(key: Key): void;
}

const INDICATOR_WIDTH = 14;

/** A row of tabs with an indicator that slides to the selected one. */
export function TabStrip<Key extends string>({
  id,
  label,
  items,
  activeKey,
  manual = false,
  className,
  tabClassName,
  indicatorClassName,
  onChange,
}: TabStripProps<Key>) {
  const list = useRef<HTMLDivElement>(null);
  const [left, setLeft] = useState<number>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: the selected tab is read from the DOM
  useLayoutEffect(() => {
    // This runs as a layout effect, so the indicator is placed before the browser paints.
    const element = list.current!;
    const measure = () => {
      const tab = element.querySelector<HTMLElement>('[aria-selected="true"]');
      // Centres the indicator under the tab: a tab at offset 100 and 60 wide gives 100 + (60 - 14)
      // / 2 = 123. Without a selected tab the position is undefined and the indicator gets width
      // 0.
      setLeft(tab ? tab.offsetLeft + (tab.offsetWidth - INDICATOR_WIDTH) / 2 : undefined);
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [activeKey, items.length]);

  const moveFocus = (event: KeyboardEvent<HTMLDivElement>) => {
    const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]:enabled')];
    const index = tabs.indexOf(event.target as HTMLElement);
    // These may lie outside the list of tabs, and the modulo below wraps them.
    const targets: Record<string, number> = { ArrowRight: index + 1, ArrowLeft: index - 1, Home: 0, End: -1 };
    const target = targets[event.key];
    if (target === undefined) return;
    event.preventDefault();
    // With three tabs, ArrowRight on the last gives 3 % 3 = 0, and ArrowLeft on the first gives
    // -1, which at() reads as the last tab.
    const tab = tabs.at(target % tabs.length);
    tab?.focus();
    // The click runs the button's own onClick, so keyboard and mouse selection share one path.
    if (!manual) tab?.click();
  };

  return (
    <div
      ref={list}
      className={classNames('kx-tabs', className)}
      role="tablist"
      aria-label={label}
      tabIndex={-1}
      onKeyDown={moveFocus}
    >
      {items.map((item) => (
        <button
          key={item.key}
          id={`${id}-${item.key}`}
          type="button"
          role="tab"
          className={classNames('kx-tabs__tab', tabClassName, item.className)}
          aria-controls={item.panelId}
          aria-selected={item.key === activeKey}
          data-active={item.key === activeKey || undefined}
          tabIndex={item.key === activeKey ? 0 : -1}
          disabled={item.disabled}
          onClick={() => onChange(item.key)}
        >
          <SteadyText text={item.label} />
          {item.badge}
        </button>
      ))}
      <span
        className={classNames('kx-tabs__indicator', indicatorClassName)}
        aria-hidden="true"
        style={{ left: left ?? 0, width: left === undefined ? 0 : INDICATOR_WIDTH }}
      />
    </div>
  );
}
