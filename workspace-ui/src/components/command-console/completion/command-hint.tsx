/*
 * Renders the help of one command from its entry. `CommandHint` merges two possible sources of
 * parameter data, and shows guided steps if the entry has any and plain examples otherwise, so the
 * two never appear together. The texts to try are `ExampleButton`s, whose clicks reach the caller
 * through `onPick`. Nothing here keeps state, so the output follows from the entry and the labels.
 */
import './command-hint.css';
import { validResourceUri } from '@ui-base/resource-uri/halvet-uri';
import type { ReactNode } from 'react';
import type { CommandListEntry } from '../command-list-entry';
import { useCommandLabels } from '../command-view-context';
import { ConsoleUriLink, keepFocus } from '../links/console-uri-link';
import { commandInputText } from './match-command-prefix';
import { ParameterTable } from './parameter-table';

interface CommandHintProps {
  command: CommandListEntry;
  /**
   * Gets the command of a step or the value of an example, never the label that is shown for it.
   */
  onPick(text: string): void;
}

/** The help of one command: what it does, examples to pick, and its parameters. */
export function CommandHint({ command, onPick }: CommandHintProps) {
  const labels = useCommandLabels();
  const { params = [], parameterDetails } = command;
  // `parameterDetails` wins field by field. A usage or an options list that it leaves undefined
  // falls back to the command's own, but an empty list counts as given and hides the command's
  // options.
  const { usage = command.usage, options = command.options ?? [], extra } = parameterDetails ?? {};
  // The params come before the options. A param has a `label` where an option has a `token`, so
  // the label is copied to let one table show both.
  const rows = [...params.map((param) => ({ ...param, token: param.label })), ...options];
  // An empty `steps` array has length 0, so such a quick start falls through to the examples.
  return (
    <div className="kx-command-console__hint">
      <div className="kx-command-console__hint-head">
        <code className="kx-command-console__hint-name">{commandInputText(command)}</code>
        <div className="kx-command-console__hint-desc">{command.description}</div>
      </div>
      {command.quickStart?.steps.length ? (
        <GuidedSteps command={command} onPick={onPick} />
      ) : (
        <Examples command={command} onPick={onPick} />
      )}
      <div className="kx-command-console__hint-group">
        <div className="kx-command-console__hint-section-title">{labels.parameters}</div>
        <code className="kx-command-console__hint-usage">{usage}</code>
        {rows.length > 0 ? (
          <>
            <div className="kx-command-console__hint-desc">{labels.quoteArguments}</div>
            <ParameterTable rows={rows} />
          </>
        ) : (
          <div className="kx-command-console__hint-empty">{labels.noParameters}</div>
        )}
      </div>
      {extra && (
        <div className="kx-command-console__hint-group">
          <div className="kx-command-console__hint-desc">{extra.description}</div>
          <ParameterTable rows={extra.options} />
        </div>
      )}
    </div>
  );
}

/**
 * Draws the steps of a quick start as an ordered list, where a step without a command is only
 * text. The description is the key of a step, so it has to be unique among them.
 */
function GuidedSteps({ command: { quickStart }, onPick }: CommandHintProps) {
  const labels = useCommandLabels();
  // The guide is optional, and one whose address fails `validResourceUri` is left out together
  // with its label, so that the heading stands alone.
  const guide = quickStart?.documentation;
  return (
    <div className="kx-command-console__hint-group">
      <div className="kx-command-console__hint-label">
        {labels.examples}
        {guide && validResourceUri(guide.href) && (
          <ConsoleUriLink uri={guide.href} className="kx-command-console__hint-guide-link">
            {guide.label}
          </ConsoleUriLink>
        )}
      </div>
      <ol className="kx-command-console__hint-steps">
        {quickStart?.steps.map(({ description, command }) => (
          <li key={description} className="kx-command-console__hint-desc">
            {description}
            {command && <ExampleButton onClick={() => onPick(command)}>{command}</ExampleButton>}
          </li>
        ))}
      </ol>
    </div>
  );
}

function Examples({ command, onPick }: CommandHintProps) {
  const labels = useCommandLabels();
  // A plain string serves as both value and label: `'kx ls'` becomes `{ value: 'kx ls', label: 'kx
  // ls' }`. An object passes through, and its value is shown if it has no label.
  const examples = command.examples?.map((example) =>
    typeof example === 'string' ? { value: example, label: example } : example,
  );
  // Covers a missing list as well as an empty one, so that no heading stands above nothing.
  if (!examples?.length) return null;
  return (
    <div className="kx-command-console__hint-group">
      <div className="kx-command-console__hint-label">{labels.examples}</div>
      {examples.map(({ value, label }, index) => (
        <ExampleButton key={value} onClick={() => onPick(value)}>
          <span className="kx-command-console__hint-example-index" aria-hidden>
            {index + 1}
          </span>
          {label ?? value}
        </ExampleButton>
      ))}
    </div>
  );
}

/**
 * The type `button` keeps a click from submitting a form around it. The pick runs on click and not
 * on mouse down, so Enter or Space on a focused button works too.
 */
function ExampleButton({ onClick, children }: { onClick(): void; children: ReactNode }) {
  return (
    <button
      type="button"
      className="kx-command-console__row-button kx-command-console__hint-example"
      onMouseDown={keepFocus}
      onClick={onClick}
    >
      {children}
    </button>
  );
}
