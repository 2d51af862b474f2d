/*
 * Draws the presets as a group of small buttons, with the description of each in a tooltip, and
 * passes the clicked preset to `onPick`. A preset's compact label takes precedence over its name.
 * Names serve as React keys, so they must be unique, as `resolveQuickCommands` leaves them.
 */
import './quick-commands.css';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useCommandLabels } from '../command-view-context';
import type { QuickCommandListProps } from './resolve-quick-commands';

export function QuickActionBar({ presets, disabled, onPick }: QuickCommandListProps) {
  const labels = useCommandLabels();
  return (
    // biome-ignore lint/a11y/useSemanticElements: these buttons are no form fields
    <div className="kx-command-console__quick-actions" role="group" aria-label={labels.quickStart}>
      {presets.map((preset) => (
        <Tooltip key={preset.name} content={preset.description} disabled={disabled}>
          <button
            type="button"
            className="kx-command-console__row-button kx-command-console__quick-action"
            disabled={disabled}
            onClick={() => onPick(preset)}
          >
            {preset.compactLabel ?? preset.name}
          </button>
        </Tooltip>
      ))}
    </div>
  );
}
