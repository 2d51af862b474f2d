/*
 * Fills the console while it has no records. Content from the host replaces everything else;
 * otherwise a title, a description and one button per preset appear, and a click hands that preset
 * to `onPick`. The default title is drawn as artwork with a visually hidden copy for assistive
 * technology, while a title the host has changed is shown as plain heading text.
 */
import '@ui-base/theme/visually-hidden.css';
import './quick-commands.css';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { ArrowRightIcon } from '@workspace-ui/icons/interface-icons';
import { type ReactNode, useCallback, useState } from 'react';
import { commandConsoleTexts } from '../command-console-texts';
import { useCommandLabels } from '../command-view-context';
import type { QuickCommandListProps, ResolvedQuickCommand } from './resolve-quick-commands';

/** The view without records: the host's own content, or else a title and the quick commands. */
export function CommandEmptyState({
  custom,
  presets,
  disabled,
  onPick,
}: QuickCommandListProps & { custom?: ReactNode }) {
  const { emptyTitle, emptyDescription, quickStart } = useCommandLabels();
  // `undefined` means that the host has set nothing, while `null` asks for an empty view, without
  // even the quick commands.
  if (custom !== undefined)
    return custom === null ? null : <div className="kx-command-console__empty">{custom}</div>;
  if (!presets.length) return null;
  return (
    <div className="kx-command-console__empty kx-command-console__empty--hero">
      {emptyTitle === commandConsoleTexts().emptyTitle ? (
        <h2 className="kx-command-console__empty-title" data-artwork="">
          <span className="kx-command-console__empty-title-label kx-visually-hidden">{emptyTitle}</span>
          <CommandWordmark text={emptyTitle} />
        </h2>
      ) : (
        <h2 className="kx-command-console__empty-title">{emptyTitle}</h2>
      )}
      <p className="kx-command-console__empty-subtitle">{emptyDescription}</p>
      <p className="kx-command-console__empty-quick-label">{quickStart}</p>
      <ul className="kx-command-console__empty-list">
        {presets.map((preset) => (
          <QuickStartItem
            key={preset.name}
            preset={preset}
            disabled={disabled}
            onPick={() => onPick(preset)}
          />
        ))}
      </ul>
    </div>
  );
}

/**
 * `textLength` fits the title to 230 of the 245 units whatever its font or length. The bar starts
 * at 237 and is 8 wide, so it ends exactly at the right edge of the view box.
 */
function CommandWordmark({ text }: { text: string }) {
  return (
    <svg
      className="kx-command-console__empty-title-artwork"
      viewBox="0 0 245 40"
      fill="currentColor"
      aria-hidden="true"
      focusable="false"
    >
      <text y="31" textLength="230" fillOpacity="0.8">
        {text}
      </text>
      <rect x="237" y="12" width="8" height="20" opacity="0.13" />
    </svg>
  );
}

function QuickStartItem({
  preset,
  disabled,
  onPick,
}: {
  preset: ResolvedQuickCommand;
  disabled: boolean;
  onPick(): void;
}) {
  const { name, summary, description } = preset;
  // The tooltip is needed in two cases: a summary is shown in place of the description, or the
  // shown text is cut off.
  const [isCutOff, setCutOff] = useState(false);
  // React runs the returned function when the element goes away. The callback must keep its
  // identity, or every render would disconnect the observer and create a new one.
  const watchWidth = useCallback((element: HTMLElement) => {
    // The observer also reports once when it starts, so the first layout is measured too. Text 300
    // pixels wide in a box of 200 counts as cut off.
    const observer = new ResizeObserver(() => setCutOff(element.scrollWidth > element.clientWidth));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return (
    <li className="kx-command-console__empty-item">
      <Tooltip
        className="kx-command-console__quick-tooltip"
        content={description}
        disabled={disabled || !(summary || isCutOff)}
      >
        <button
          type="button"
          className="kx-command-console__row-button kx-command-console__empty-action"
          disabled={disabled}
          onClick={onPick}
        >
          <ArrowRightIcon width={14} height={14} />
          <span className="kx-command-console__empty-content">
            <code className="kx-command-console__empty-name">{name}</code>
            <span ref={watchWidth} className="kx-command-console__empty-desc">
              {summary ?? description}
            </span>
          </span>
        </button>
      </Tooltip>
    </li>
  );
}
