/*
 * Renders the bar of a console: a group of mode buttons, the host's content and an action area
 * that depends on the mode. The component keeps no state. A click only reports the chosen mode
 * through `onModeChange`, and the pressed button follows the `mode` prop. Command actions arrive
 * as ready nodes, whereas the conversation gets an empty element through a ref to fill.
 */
import './console-toolbar.css';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import type { ConsoleLabels } from '@workspace-ui/i18n/console-labels';
import type { ReactNode, Ref } from 'react';
import type { ConsoleMode } from '../options/console-props';
import { ConsoleIcon } from './console-icon';

export interface ConsoleToolbarProps {
  mode: ConsoleMode;
  modes: readonly ConsoleMode[];
  /**
   * Joined with a mode, as in `panelId-command`, it gives the id that `ConsolePanel` sets on its
   * element, so `aria-controls` works only if both get the same value.
   */
  panelId: string;
  labels: ConsoleLabels;
  modesRef: Ref<HTMLDivElement>;
  commandActions: ReactNode;
  /** Receives the element that the conversation fills with its actions. */
  conversationActionsRef: Ref<HTMLDivElement>;
  /**
   * Called on every click, even for the mode already shown, so the receiver has to tolerate a
   * repeat.
   */
  onModeChange(mode: ConsoleMode): void;
  /** The host's own content. */
  children?: ReactNode;
}

export function ConsoleToolbar({
  mode,
  modes,
  panelId,
  labels,
  modesRef,
  commandActions,
  conversationActionsRef,
  onModeChange,
  children,
}: ConsoleToolbarProps) {
  return (
    <div className="kx-console__toolbar">
      {modes.length > 1 && (
        // biome-ignore lint/a11y/useSemanticElements: these buttons are no form fields
        <div ref={modesRef} className="kx-console__modes" role="group" aria-label={labels.mode}>
          {modes.map((each) => (
            <Tooltip key={each} content={labels[each]} placement="bottom">
              <button
                type="button"
                className="kx-console__mode"
                aria-label={labels[each]}
                aria-pressed={each === mode}
                aria-controls={`${panelId}-${each}`}
                onClick={() => onModeChange(each)}
              >
                <ConsoleIcon name={each} />
                <span className="kx-console__mode-label" aria-hidden={each !== mode}>
                  {labels[each]}
                </span>
              </button>
            </Tooltip>
          ))}
        </div>
      )}
      {children && <div className="kx-console__toolbar-slot">{children}</div>}
      {mode === 'command' && <div className="kx-console__actions">{commandActions}</div>}
      {mode === 'conversation' && <div ref={conversationActionsRef} className="kx-console__actions" />}
    </div>
  );
}
