/*
 * Lists the available commands by section, each as a button that puts the command into the input
 * through the function from `PickCommandContext`. Without such a function the buttons are disabled
 * and the list can still be read.
 */
import './command-help-view.css';
import { useContext } from 'react';
import type { HelpContent } from '../command-record';
import { PickCommandContext, useCommandLabels } from '../command-view-context';

export function CommandHelpView({ sections }: Pick<HelpContent, 'sections'>) {
  const labels = useCommandLabels();
  // The picked text is the name plus a space, for example `task list `, so that arguments can be
  // typed straight after it. Picking a command here doesn't submit it.
  const pick = useContext(PickCommandContext);
  return (
    <div className="kx-command-console__help">
      <div className="kx-command-console__help-lead">{labels.availableCommands}</div>
      {sections.map(({ key, label, items }) => (
        <section key={key} className="kx-command-console__help-section">
          <div className="kx-command-console__help-section-label">{label}</div>
          <div className="kx-command-console__help-items">
            {items.map(({ key, name, description }) => (
              <button
                key={key}
                type="button"
                className="kx-command-console__row-button kx-command-console__help-item"
                disabled={!pick}
                onClick={() => pick?.(`${name} `)}
              >
                <code className="kx-command-console__help-name">{name}</code>
                {description && <span className="kx-command-console__help-desc">{description}</span>}
              </button>
            ))}
          </div>
        </section>
      ))}
      <div className="kx-command-console__help-footer">{labels.helpHint}</div>
    </div>
  );
}
