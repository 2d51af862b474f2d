/*
 * Renders the palette by its anchor: the help of the highlighted command, and the grouped rows or
 * an empty state. The highlight belongs to the caller: it comes in as an index into the flat
 * `options`, and a row reports back when the pointer moves over it or it gets the focus. Picking a
 * row or an example hands a text to `onPick`, and the input itself is not touched here. Rendering
 * the component is what shows the popover, through `useAssistPopover`.
 */
import './command-assist.css';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { KeywordHighlight } from '@workspace-ui/components/scope-switcher/keyword-highlight';
import { type RefObject, useEffect, useRef } from 'react';
import type { CommandListEntry } from '../command-list-entry';
import { useCommandLabels } from '../command-view-context';
import { keepFocus } from '../links/console-uri-link';
import type { CommandCompletion } from './build-command-completion';
import { CommandHint } from './command-hint';
import { commandInputText } from './match-command-prefix';
import { useAssistPopover } from './use-assist-popover';

export interface CommandAssistProps {
  /**
   * Becomes the id of the listbox, and a row's id adds its index in `options`, such as `p-3`. The
   * composer builds `aria-activedescendant` in the same form, so the two must change together.
   */
  id: string;
  anchorRef: RefObject<HTMLElement | null>;
  completion: CommandCompletion;
  /** -1 while no option is highlighted. */
  activeIndex: number;
  onActiveIndexChange(index: number): void;
  /**
   * A row sends the command's input text with a trailing space, ready for arguments.
   */
  onPick(text: string): void;
  onDismiss(): void;
}

/** The palette: matching commands by group, and the help of the highlighted one. */
export function CommandAssist({
  id,
  anchorRef,
  completion: { query, suggestions, options },
  activeIndex,
  onActiveIndexChange,
  onPick,
  onDismiss,
}: CommandAssistProps) {
  const labels = useCommandLabels();
  const ref = useAssistPopover(anchorRef, onDismiss);
  // At -1 the lookup gives undefined, so no help is drawn and no row is active.
  const active = options[activeIndex];
  // The group key includes the first command's name, because with a keyword one group can head
  // several sections. The help is keyed by command name, so a newly highlighted command gets a
  // fresh element instead of one that is already scrolled.
  return (
    <div
      ref={ref}
      popover="manual"
      // A click on the help text keeps the focus in the palette, so that Escape still closes it.
      tabIndex={-1}
      className="kx-command-console__assist"
      data-details-only={options.length ? undefined : ''}
    >
      {active && (
        <div key={active.name} className="kx-command-console__assist-detail">
          <CommandHint command={active} onPick={onPick} />
        </div>
      )}
      {options.length > 0 ? (
        <div
          id={id}
          className="kx-command-console__suggestions"
          role="listbox"
          tabIndex={-1}
          aria-label={labels.suggestions}
          onMouseDown={keepFocus}
        >
          {suggestions.map(({ group, commands }) => (
            <div key={`${group.key} ${commands[0]?.name}`} className="kx-command-console__suggestion-group">
              {group.label && <div className="kx-command-console__suggestion-label">{group.label}</div>}
              {commands.map((command) => (
                <Suggestion
                  key={command.name}
                  id={`${id}-${options.indexOf(command)}`}
                  command={command}
                  keyword={query.keyword}
                  isActive={command === active}
                  onHighlight={() => onActiveIndexChange(options.indexOf(command))}
                  onPick={() => onPick(`${commandInputText(command)} `)}
                />
              ))}
            </div>
          ))}
        </div>
      ) : (
        <EmptyState
          size="compact"
          illustration="search"
          className="kx-command-console__no-suggestions"
          title={labels.noSuggestions}
        />
      )}
    </div>
  );
}

interface SuggestionProps {
  id: string;
  command: CommandListEntry;
  keyword: string;
  isActive: boolean;
  onHighlight(): void;
  onPick(): void;
}

function Suggestion({ id, command, keyword, isActive, onHighlight, onPick }: SuggestionProps) {
  const ref = useRef<HTMLButtonElement>(null);
  // This is the same choice of text that `rankCommands` searches, so a command that is listed for
  // its description shows the words that matched.
  const description = command.summary ?? command.description ?? '';
  const highlighted = (text: string) => (
    <KeywordHighlight keyword={keyword} text={text} firstOnly className="kx-command-console__mark" />
  );
  // With `nearest`, a row in full view stays where it is, and the list moves only as far as needed
  // when the arrow keys reach a hidden row.
  useEffect(() => {
    if (isActive) ref.current?.scrollIntoView({ block: 'nearest' });
  }, [isActive]);
  return (
    <button
      ref={ref}
      id={id}
      type="button"
      role="option"
      tabIndex={-1}
      aria-selected={isActive}
      className="kx-command-console__row-button kx-command-console__suggestion"
      // Not on enter: rows that the arrow keys scroll under a resting pointer must not take the highlight.
      onMouseMove={isActive ? undefined : onHighlight}
      onFocus={onHighlight}
      onClick={onPick}
    >
      <code className="kx-command-console__suggestion-name">{highlighted(command.name)}</code>
      <span className="kx-command-console__suggestion-desc" title={description}>
        {highlighted(description)}
      </span>
    </button>
  );
}
