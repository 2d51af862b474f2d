/*
 * Draws the row of tabs and an SVG outline around the selected one. The caller owns the selection:
 * a click or key press only calls `onSelect`, and the row changes once a new `activeKey` arrives.
 * The outline is measured from the rendered buttons, so it needs a redraw whenever their layout
 * changes.
 */
import './preview-tab-row.css';
import { classNames } from '@ui-base/text/class-names';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import type { PreviewTab } from '../model/preview-tab';
import { tabOutlinePath } from './tab-outline';

interface PreviewTabRowProps {
  tabs: readonly PreviewTab[];
  activeKey: string;
  editing: boolean;
  tabId(key: string): string;
  panelId(key: string): string;
  onSelect(key: string): void;
}

const MAX_BADGE_COUNT = 99;

export function PreviewTabRow(props: PreviewTabRowProps) {
  const { tabs, activeKey, editing, tabId, panelId, onSelect } = props;
  // Only content tabs can leave the row during editing; file and directory tabs stay whatever the
  // flag says.
  const visible = tabs.filter((tab) => !(editing && tab.kind === 'content' && tab.hideWhileEditing));
  // A string is compared by value, so a new `tabs` array with the same visible keys in the same
  // order doesn't set up the observer again.
  const { trackRef, pathRef } = useTabOutline(JSON.stringify([activeKey, visible.map(({ key }) => key)]));

  const moveByKey = (event: KeyboardEvent<HTMLElement>) => {
    // Disabled tabs are left out here, so the keys skip them.
    const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]:enabled')];
    const index = buttons.indexOf(event.target as HTMLElement);
    // `at` counts negative steps from the end, so End and the left arrow on the first tab (0 - 1 =
    // -1) both reach the last tab. The right arrow wraps by the remainder: on the last of three
    // tabs, (2 + 1) % 3 = 0.
    const steps: Record<string, number> = {
      ArrowLeft: index - 1,
      ArrowRight: (index + 1) % buttons.length,
      Home: 0,
      End: -1,
    };
    const step = steps[event.key];
    const target = step === undefined ? undefined : buttons.at(step);
    // Other keys have no step and return here, before `preventDefault`, so they keep their normal
    // effect.
    if (target?.dataset.key === undefined) return;
    event.preventDefault();
    // The focus moves at once, while the selection may still wait for the caller to accept it.
    target.focus();
    onSelect(target.dataset.key);
  };

  return (
    <div className="kx-file-preview__tab-row">
      <div
        ref={trackRef}
        role="tablist"
        tabIndex={-1}
        className="kx-file-preview__tab-track"
        onKeyDown={moveByKey}
      >
        {visible.map((tab) => {
          const isActive = tab.key === activeKey;
          // Without a title, a file tab shows its file name and the other kinds show their key.
          const title = tab.title ?? (tab.kind === 'file' ? tab.source.fileName : tab.key);
          // Only the active tab is in the page's tab order; the arrow keys, Home and End reach the
          // others.
          return (
            <button
              key={tab.key}
              type="button"
              role="tab"
              id={tabId(tab.key)}
              data-key={tab.key}
              aria-controls={panelId(tab.key)}
              aria-selected={isActive}
              tabIndex={isActive ? 0 : -1}
              disabled={tab.disabled}
              title={typeof title === 'string' ? title : undefined}
              className={classNames('kx-file-preview__tab', isActive && 'kx-file-preview__tab--active')}
              onClick={() => onSelect(tab.key)}
            >
              {tab.icon && <span className="kx-file-preview__tab-icon">{tab.icon}</span>}
              <span className="kx-file-preview__tab-title">{title}</span>
              {tab.badge && <TabBadge count={tab.badge.count} label={tab.badge.label} />}
            </button>
          );
        })}
        <svg className="kx-file-preview__tab-outline" aria-hidden="true">
          <path ref={pathRef} />
        </svg>
      </div>
    </div>
  );
}

/**
 * A count of 99 is shown as it is and 100 becomes "99+"; zero or less draws no badge.
 */
function TabBadge({ count, label }: { count: number; label: string }) {
  if (count <= 0) return null;
  return (
    <span role="img" className="kx-file-preview__tab-badge" title={label} aria-label={label}>
      {count > MAX_BADGE_COUNT ? `${MAX_BADGE_COUNT}+` : count}
    </span>
  );
}

/** Redraws the outline when `layoutKey` changes, and when the track or a tab is resized. */
function useTabOutline(layoutKey: string) {
  const trackRef = useRef<HTMLDivElement>(null);
  const pathRef = useRef<SVGPathElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the tabs that are measured
  useLayoutEffect(() => {
    const track = trackRef.current;
    if (!track) return;
    const draw = () => {
      const tab = track.querySelector<HTMLElement>('[aria-selected="true"]');
      // The half pixels keep the vertical lines sharp: a tab at 10 with a width of 80 gives 10.5
      // and 89.5. `tabOutlinePath` does the same for the top and bottom, so they are passed on
      // unchanged.
      const box = tab && {
        left: tab.offsetLeft + 0.5,
        right: tab.offsetLeft + tab.offsetWidth - 0.5,
        top: tab.offsetTop,
        bottom: tab.offsetTop + tab.offsetHeight,
      };
      // Without a selected tab in the row, the path is a straight line along the bottom.
      pathRef.current?.setAttribute(
        'd',
        tabOutlinePath(track.offsetWidth, track.offsetHeight, box ?? undefined),
      );
    };
    // An observer also reports each element once at the start, before the first paint.
    const observer = new ResizeObserver(draw);
    // Every tab is observed, not just the selected one, because a title that grows also moves the
    // tabs after it. The set is fixed when the effect runs, which is why the layout key has to
    // contain the visible keys.
    for (const element of [track, ...track.querySelectorAll('[role="tab"]')]) observer.observe(element);
    return () => observer.disconnect();
  }, [layoutKey]);
  return { trackRef, pathRef };
}
